// Also reads the globals _MainTex, _Opacity and _Amplitude.
{ "Name": "Hidden/Post FX/Builtin Debug Views",
  "Passes": ["Depth", "Normals", "MovecOpacity", "MovecImaging", "MovecArrows"],
  "Properties": { "_DepthScale": 0, "_Scale": [0, 0, 0, 0] } }
