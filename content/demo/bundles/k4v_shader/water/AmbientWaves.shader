{ "Name": "Hidden/AmbientWaves", "RenderQueue": 2000 }
