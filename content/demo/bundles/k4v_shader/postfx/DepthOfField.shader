{ "Name": "Hidden/Post FX/Depth Of Field", "RenderQueue": 2000 }
