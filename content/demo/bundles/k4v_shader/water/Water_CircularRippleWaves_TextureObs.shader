{ "Name": "Hidden/Water_CircularRippleWaves_TextureObs", "RenderQueue": 2000 }
