{ "Name": "K4V/Actor/Main", "Properties": { "_Cull": 2, "DitherAlphaValue": 1 } }
