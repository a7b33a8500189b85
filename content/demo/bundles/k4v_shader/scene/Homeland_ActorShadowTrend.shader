{ "Name": "K4V/Scene/Homeland/LastAtten", "RenderQueue": 2000, "Passes": ["Trend"],
  "Properties": { "_AttenPos0": [0, 0, 0, 0], "_AttenPos1": [0, 0, 0, 0], "_AttenPos2": [0, 0, 0, 0],
                  "_AttenPos3": [0, 0, 0, 0], "_AttenPos4": [0, 0, 0, 0], "_AttenPos5": [0, 0, 0, 0], "_lastPos": 0 } }
