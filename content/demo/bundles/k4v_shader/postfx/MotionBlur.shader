// Also reads the globals _MainTex, _VelocityTex, _NeighborMaxTex and _IsChroma.
{ "Name": "Hidden/Post FX/Motion Blur", "RenderQueue": 2000,
  "Passes": ["VelocitySetup", "TileMax1", "TileMax2", "TileMaxV", "NeighborMax", "Reconstruction", "FrameCompression", "FrameBlendingChroma", "FrameBlendingRaw"],
  "Properties": { "_VelocityScale": 0, "_MaxBlurRadius": 0, "_RcpMaxBlurRadius": 0, "_TileMaxOffs": [0, 0, 0, 0],
    "_TileMaxLoop": 0, "_LoopCount": 0, "_History1LumaTex": null, "_History1ChromaTex": null, "_History1Weight": 0,
    "_History2LumaTex": null, "_History2ChromaTex": null, "_History2Weight": 0, "_History3LumaTex": null,
    "_History3ChromaTex": null, "_History3Weight": 0, "_History4LumaTex": null, "_History4ChromaTex": null,
    "_History4Weight": 0 } }
