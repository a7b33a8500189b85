{ "Name": "Hidden/Post FX/Ambient Occlusion", "RenderQueue": 2000 }
