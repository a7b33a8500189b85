{ "Name": "K4V/Actor/Invalid", "RenderQueue": 2000 }
