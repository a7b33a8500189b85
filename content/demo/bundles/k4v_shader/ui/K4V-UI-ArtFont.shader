{ "Name": "K4V/UI/ArtFont", "RenderQueue": 3000 }
