{ "Name": "K4V/Scene/Homeland/LastAtten", "RenderQueue": 2000 }
