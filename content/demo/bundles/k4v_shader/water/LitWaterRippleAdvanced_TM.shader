{ "Name": "Water2D/LitWaterRippleAdvanced_TM", "RenderQueue": 3000 }
