{ "Name": "K4V/UI/OutLineBlurImage", "RenderQueue": 3000 }
