{ "Name": "Hidden/K4V/ImageEF", "RenderQueue": 2000 }
