{ "Name": "K4V/UI/BlurColorLight", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null } }
