{ "RenderQueue": 3000 }
