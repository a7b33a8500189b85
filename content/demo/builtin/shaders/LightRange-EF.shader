{ "Name": "Hidden/K4V/LightRange-EF", "Passes": ["Compose"], "Properties": { "_MaskTex": null } }
