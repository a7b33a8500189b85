{ "Name": "Hidden/Post FX/Temporal Anti-aliasing", "RenderQueue": 2000 }
