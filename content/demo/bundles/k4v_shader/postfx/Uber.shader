// All colour effects in one pass; a keyword switches each on.
{ "Name": "Hidden/Post FX/Uber Shader", "RenderQueue": 2000,
  "Passes": ["Uber"],
  "Properties": { "_AutoExposure": null, "_DistortionTex": null, "_DistortionIntensity": [0, 0, 0, 0],
    "_DepthOfFieldTex": null, "_DepthOfFieldCoCTex": null, "_DepthOfFieldParams": [0, 0, 0, 0], "_BloomTex": null,
    "_Bloom_Settings": [0, 0, 0, 0], "_Bloom_DirtTex": null, "_Bloom_DirtIntensity": 0,
    "_ChromaticAberration_Amount": 0, "_ChromaticAberration_Spectrum": null, "_LogLut": null,
    "_LogLut_Params": [0, 0, 0, 0], "_ExposureEV": 0, "_Vignette_Color": [0, 0, 0, 0],
    "_Vignette_Center": [0, 0, 0, 0], "_Vignette_Settings": [0, 0, 0, 0], "_Vignette_Mask": null,
    "_Vignette_Opacity": 0, "_UserLut": null, "_UserLut_Params": [0, 0, 0, 0], "_QualitySettings": [0, 0, 0, 0],
    "_ConsoleSettings": [0, 0, 0, 0], "_GrainTex": null, "_Grain_Params1": [0, 0, 0, 0],
    "_Grain_Params2": [0, 0, 0, 0] } }
