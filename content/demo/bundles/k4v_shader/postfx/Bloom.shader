{ "Name": "Hidden/Post FX/Bloom", "RenderQueue": 2000,
  "Passes": ["Prefilter", "FirstDownsample", "Downsample", "Upsample"],
  "Properties": { "_AutoExposure": null, "_Threshold": 0, "_Curve": [0, 0, 0, 0], "_PrefilterOffs": 0,
    "_SampleScale": 0, "_BaseTex": null } }
