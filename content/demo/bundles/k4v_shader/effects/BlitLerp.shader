{ "Name": "K4V/Image/BlitLerp", "RenderQueue": 2000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "_LerpValue": 1 } }
