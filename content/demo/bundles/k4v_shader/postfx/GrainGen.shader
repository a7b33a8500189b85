{ "Name": "Hidden/Post FX/Grain Generator", "RenderQueue": 2000 }
