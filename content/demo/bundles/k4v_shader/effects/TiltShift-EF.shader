{ "Name": "Hidden/K4V/TiltShift-EF", "RenderQueue": 2000,
  "Passes": ["PreviewBand", "PreviewIris", "NormalBand", "NormalIris", "HighBand", "HighIris"],
  "Properties": { "_Center": [0, 0, 0, 0], "_TiltSettings": [0, 0, 0, 0] } }
