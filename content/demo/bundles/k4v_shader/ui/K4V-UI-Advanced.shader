{ "Name": "K4V/UI/Advanced", "RenderQueue": 3000 }
