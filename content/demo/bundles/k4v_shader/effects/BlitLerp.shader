{ "Name": "K4V/Image/BlitLerp", "RenderQueue": 2000 }
