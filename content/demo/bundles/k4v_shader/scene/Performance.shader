{ "Name": "K4V/Performance", "RenderQueue": 2000 }
