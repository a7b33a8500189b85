{ "Name": "K4V/Shadow/Render", "RenderQueue": 2000, "Passes": ["Shade", "Front", "Back", "Self"],
  "Properties": { "_ClipHeight": 0 } }
