{ "Name": "Hidden/K4V/OutLine-EF", "RenderQueue": 2000, "Passes": ["Silhouette", "Horizontal", "Vertical", "Composite"],
  "Properties": { "_MainTex": null, "_Cutoff": 0, "_CullMode": 0, "_OutLineTex": null, "_OutLineSize": 1, "_OutLineIntensity": 1, "_ScreenOutLineColor": [1, 1, 1, 1] } }
