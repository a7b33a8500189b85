{ "Name": "K4V/Scene/Standard", "RenderQueue": 2000, "Passes": ["Main", "PlaneShadowMap", "ShadowCaster"] }
