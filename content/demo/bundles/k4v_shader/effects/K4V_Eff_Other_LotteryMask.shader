{ "Name": "K4V/FX/Other/LotteryMask", "RenderQueue": 3000 }
