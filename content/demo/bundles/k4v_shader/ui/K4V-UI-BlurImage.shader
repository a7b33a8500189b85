{ "Name": "K4V/UI/BlurImage", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "_BlurSize": 1 } }
