{ "Name": "K4V/Actor/Common", "RenderQueue": 2000 }
