{ "Name": "K4V/UI/CameraBlur", "RenderQueue": 3000, "Passes": ["Horizontal", "Vertical", "Composite"],
  "Properties": { "_MainTex": null, "_BlurSize": 1, "_ScopeTexture": null, "_OriginTexture": null, "_ScopeAlpha": 1 } }
