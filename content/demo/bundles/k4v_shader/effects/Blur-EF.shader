{ "Name": "Hidden/K4V/Blur-EF", "RenderQueue": 2000 }
