{ "Name": "K4V/Actor/MainWithSelect", "RenderQueue": 2000 }
