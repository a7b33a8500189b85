{ "Name": "Hidden/K4V/Dispersion-EF", "RenderQueue": 2000,
  "Passes": ["Disperse"],
  "Properties": { "_DisCenter": [0, 0, 0, 0], "_DisBlurScale": 0 } }
