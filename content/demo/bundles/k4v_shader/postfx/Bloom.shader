{ "Name": "Hidden/Post FX/Bloom", "RenderQueue": 2000 }
