{ "Name": "K4V/Actor/Common", "RenderQueue": 2000, "MaxLod": 300,
  "Passes": ["Main", "OutLine", "VolumeShadow", "PlaneShadowMap", "ShadowCaster"],
  "Properties": { "_StencilID": 0, "_ResultAtten": null } }
