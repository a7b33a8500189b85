{ "Name": "K4V/Actor/Selected", "RenderQueue": 2000 }
