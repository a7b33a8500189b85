{ "Name": "K4V/Actor/MainWithSelect1", "RenderQueue": 2000 }
