{ "Name": "Hidden/Post FX/Eye Adaptation", "RenderQueue": 2000 }
