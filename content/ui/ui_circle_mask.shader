{ "Name": "K4V/UI/CircleMask", "RenderQueue": 3000, "Properties": { "_MainTex": null, "_SoftFactor": 0.9 } }
