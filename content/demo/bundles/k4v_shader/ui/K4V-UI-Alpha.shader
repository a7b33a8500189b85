{ "Name": "K4V/UI/Alpha", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_MainTex": null } }
