{ "Name": "Hidden/Post FX/Depth Of Field", "RenderQueue": 2000,
  "Passes": ["CoC", "CoCHistory", "Prefilter", "BokehSmall", "BokehMedium", "BokehLarge", "BokehVeryLarge", "Postfilter"],
  "Properties": { "_MainTex": null, "_CoCTex": null, "_Distance": 0, "_LensCoeff": 0, "_MaxCoC": 0, "_RcpMaxCoC": 0,
    "_RcpAspect": 0, "_TaaParams": [0, 0, 0, 0] } }
