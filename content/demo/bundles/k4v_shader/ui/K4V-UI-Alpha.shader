{ "Name": "K4V/UI/Alpha", "RenderQueue": 3000 }
