{ "Name": "Hidden/Post FX/Lut Generator", "RenderQueue": 2000,
  "Passes": ["Bake"],
  "Properties": { "_LutParams": [0, 0, 0, 0], "_NeutralTonemapperParams1": [0, 0, 0, 0],
    "_NeutralTonemapperParams2": [0, 0, 0, 0], "_HueShift": 0, "_Saturation": 0, "_Contrast": 0,
    "_Balance": [0, 0, 0, 0], "_Lift": [0, 0, 0, 0], "_InvGamma": [0, 0, 0, 0], "_Gain": [0, 0, 0, 0],
    "_Slope": [0, 0, 0, 0], "_Power": [0, 0, 0, 0], "_Offset": [0, 0, 0, 0], "_ChannelMixerRed": [0, 0, 0, 0],
    "_ChannelMixerGreen": [0, 0, 0, 0], "_ChannelMixerBlue": [0, 0, 0, 0], "_Curves": null } }
