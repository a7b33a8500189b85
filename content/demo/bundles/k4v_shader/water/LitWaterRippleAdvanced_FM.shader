{ "Name": "Water2D/LitWaterRippleAdvanced_FM", "RenderQueue": 3000 }
