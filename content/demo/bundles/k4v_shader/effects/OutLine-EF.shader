{ "Name": "Hidden/K4V/OutLine-EF", "RenderQueue": 2000 }
