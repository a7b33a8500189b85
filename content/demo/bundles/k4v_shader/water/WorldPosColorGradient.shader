{ "Name": "Water2D/WorldPosColorGradient", "RenderQueue": 3000 }
