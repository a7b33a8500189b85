{ "Name": "K4V/UI/BlurColorLight", "RenderQueue": 3000 }
