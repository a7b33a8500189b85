{ "Name": "K4V/UI/CameraBlur", "RenderQueue": 3000 }
