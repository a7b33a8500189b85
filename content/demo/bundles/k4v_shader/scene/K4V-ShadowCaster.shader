{ "Name": "K4V/Shadow/Caster", "RenderQueue": 2000, "Passes": ["Silhouette"] }
