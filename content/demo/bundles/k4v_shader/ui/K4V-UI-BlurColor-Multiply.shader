{ "Name": "K4V/UI/BlurColor-Multiply", "RenderQueue": 3000 }
