{ "Name": "Hidden/K4V/LightRange-EF" }
