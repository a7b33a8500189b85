{ "Name": "K4V/Shadow/Volume", "RenderQueue": 2000, "Passes": ["Unseen"] }
