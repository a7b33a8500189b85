// _Params is a list of four vectors. Combine reads the global _CombineTex.
{ "Name": "Hidden/K4V/Tyndall", "RenderQueue": 2000,
  "Passes": ["Extract", "Spread1", "Spread2", "Spread3", "Combine", "BlurOnly"],
  "Properties": { "_Params": [0, 0, 0, 0] } }
