{ "Name": "K4V/Actor/Matcap-Ghost", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "AlphaValue": 1, "DitherAlphaValue": 1, "_RimColor": [0, 0, 0, 0], "_ScreenOutLineColor": [1, 1, 1, 1], "_EffectColor": [1, 1, 1, 1] } }
