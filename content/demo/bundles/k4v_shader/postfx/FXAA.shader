{ "Name": "Hidden/Post FX/FXAA", "RenderQueue": 2000 }
