{ "Name": "Hidden/K4V/Dispersion-EF", "RenderQueue": 2000 }
