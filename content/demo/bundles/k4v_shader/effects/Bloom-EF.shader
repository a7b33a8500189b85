{ "Name": "Hidden/K4V/Bloom-EF", "RenderQueue": 2000 }
