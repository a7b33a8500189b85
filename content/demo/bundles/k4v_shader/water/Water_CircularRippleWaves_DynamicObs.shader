{ "Name": "Hidden/Water_CircularRippleWaves_DynamicObs", "RenderQueue": 2000 }
