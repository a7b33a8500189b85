{ "Name": "Hidden/K4V/UI/ImageBlur", "RenderQueue": 3000, "Passes": ["Horizontal", "Vertical"],
  "Properties": { "_MainTex": null, "_BlurSize": 1 } }
