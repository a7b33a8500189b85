{ "Name": "K4V/Actor/Main", "Passes": ["Main", "OutLine", "PlaneShadowMap", "VolumeShadow"], "Properties": { "_Cull": 2, "DitherAlphaValue": 1 } }
