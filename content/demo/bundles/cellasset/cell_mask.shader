{ "Name": "K4V/Scene/CellMask", "Passes": ["Mask"], "Properties": { "_Softness": 0 } }
