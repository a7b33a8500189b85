{ "Name": "K4V/Actor/Selected_Face", "RenderQueue": 2000 }
