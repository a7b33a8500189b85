{ "Name": "Hidden/K4V/RadialBlur-EF", "RenderQueue": 2000 }
