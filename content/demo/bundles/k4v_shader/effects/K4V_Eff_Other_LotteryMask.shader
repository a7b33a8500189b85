{ "Name": "K4V/FX/Other/LotteryMask", "RenderQueue": 3000, "Passes": ["Mask"], "Properties": { "_Color": [1, 1, 1, 1] } }
