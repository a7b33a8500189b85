{ "Name": "Hidden/Post FX/Blit", "RenderQueue": 2000 }
