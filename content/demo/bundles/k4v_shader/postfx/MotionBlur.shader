{ "Name": "Hidden/Post FX/Motion Blur", "RenderQueue": 2000 }
