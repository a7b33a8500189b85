{ "Name": "K4V/UI/BlurColor-Multiply", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null, "_MultiplyTex": null, "_BlurTex": null } }
