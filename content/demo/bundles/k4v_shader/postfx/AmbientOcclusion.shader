// Also reads the globals _MainTex and _OcclusionTexture.
{ "Name": "Hidden/Post FX/Ambient Occlusion", "RenderQueue": 2000,
  "Passes": ["FromDepth", "FromDepthNormals", "FromGBuffer", "BlurAcross", "BlurDown", "Compose", "ComposeAmbient", "DebugView"],
  "Properties": { "_Intensity": 0, "_Radius": 0, "_Downsample": 0, "_SampleCount": 0, "_FogParams": [0, 0, 0, 0] } }
