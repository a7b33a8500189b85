// The second pass reads the global _RadialBlurTex.
{ "Name": "Hidden/K4V/RadialBlur-EF", "RenderQueue": 2000,
  "Passes": ["FullSize", "FromReducedCopy"],
  "Properties": { "_Center": [0, 0, 0, 0], "_BlurScale": 0, "_LerpFactor": 0 } }
