{ "Name": "K4V/UI/OutLineBlurImage", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "_BlurTex": null, "_BlurRadius": 0, "_SampleSize": 1, "_BlurLight": 1 } }
