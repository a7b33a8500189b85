{ "Name": "Hidden/K4V/TiltShift-EF", "RenderQueue": 2000 }
