{ "Name": "Hidden/K4V/Distortion", "RenderQueue": 2000 }
