{ "Name": "K4V/UI/Advanced", "RenderQueue": 3000, "Passes": ["Main"],
  "Properties": { "_Layer0Tex": null, "_Layer1Tex": null } }
