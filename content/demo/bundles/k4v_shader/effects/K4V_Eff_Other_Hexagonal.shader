{ "Name": "K4V/FX/Other/Hexagonal", "RenderQueue": 3000 }
