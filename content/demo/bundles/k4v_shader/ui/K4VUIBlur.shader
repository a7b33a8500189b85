{ "Name": "K4V/UI/K4VUIBlur", "RenderQueue": 3000 }
