{ "Name": "K4V/Actor/Selected_Face", "RenderQueue": 2000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "AlphaValue": 1, "DitherAlphaValue": 1, "_RimColor": [0, 0, 0, 0], "_ScreenOutLineColor": [1, 1, 1, 1], "_EffectTex": null, "_DetailColor": [1, 1, 1, 1], "_ScaleParam": [1, 1, 0, 0] } }
