{ "Name": "Hidden/Post FX/Lut Generator", "RenderQueue": 2000 }
