// Copies the global _MainTex.
{ "Name": "Hidden/Post FX/Blit", "RenderQueue": 2000,
  "Passes": ["Copy"] }
