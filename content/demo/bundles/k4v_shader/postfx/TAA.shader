{ "Name": "Hidden/Post FX/Temporal Anti-aliasing", "RenderQueue": 2000,
  "Passes": ["Resolve", "Sharpen"],
  "Properties": { "_MainTex": null, "_HistoryTex": null, "_Jitter": [0, 0, 0, 0],
    "_SharpenParameters": [0, 0, 0, 0], "_FinalBlendParameters": [0, 0, 0, 0] } }
