{ "Name": "K4V/UI/K4VUIBlur", "RenderQueue": 3000, "Passes": ["Horizontal", "Vertical"],
  "Properties": { "_MainTex": null, "_BlurSize": 1 } }
