{ "Name": "Hidden/K4V/Tyndall", "RenderQueue": 2000 }
