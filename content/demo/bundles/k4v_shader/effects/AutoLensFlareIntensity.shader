{ "Name": "Hidden/K4V/AutoLensFlareIntensity", "RenderQueue": 2000 }
