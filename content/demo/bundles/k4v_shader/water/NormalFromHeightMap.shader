{ "Name": "Hidden/NormalFromHeightMap", "RenderQueue": 2000 }
