{ "Name": "K4V/Shadow/Caster", "RenderQueue": 2000 }
