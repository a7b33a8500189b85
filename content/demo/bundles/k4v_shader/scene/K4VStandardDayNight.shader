{ "Name": "K4V/Scene/StandardDayNight", "RenderQueue": 2000 }
