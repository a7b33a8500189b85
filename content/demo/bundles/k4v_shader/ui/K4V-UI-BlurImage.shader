{ "Name": "K4V/UI/BlurImage", "RenderQueue": 3000 }
