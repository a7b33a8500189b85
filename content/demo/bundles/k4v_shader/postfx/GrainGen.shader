{ "Name": "Hidden/Post FX/Grain Generator", "RenderQueue": 2000,
  "Passes": ["Grey", "Colored"],
  "Properties": { "_Phase": 0 } }
