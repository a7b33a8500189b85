{ "Name": "Hidden/K4V/LayerBloomReplace", "RenderQueue": 2000 }
