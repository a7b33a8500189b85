{ "Name": "Hidden/K4V/PlanarReflectionMask", "RenderQueue": 2000 }
