{ "Name": "K4V/Shadow/Render", "RenderQueue": 2000 }
