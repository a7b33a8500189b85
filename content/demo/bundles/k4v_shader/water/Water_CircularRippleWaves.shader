{ "Name": "Hidden/Water_CircularRippleWaves", "RenderQueue": 2000 }
