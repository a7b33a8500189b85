{ "Name": "K4V/Scene/Grass", "RenderQueue": 2450, "Passes": ["Depth", "Color"], "Properties": { "_Color": [1, 1, 1, 1], "_Cutoff": 0.5 } }
