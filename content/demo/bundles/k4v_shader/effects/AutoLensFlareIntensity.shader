{ "Name": "Hidden/K4V/AutoLensFlareIntensity", "RenderQueue": 2000,
  "Passes": ["Measure"],
  "Properties": { "_LensFlareParameter": [0, 0, 0, 0] } }
