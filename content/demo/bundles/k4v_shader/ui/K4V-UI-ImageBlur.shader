{ "Name": "Hidden/K4V/UI/ImageBlur", "RenderQueue": 3000 }
