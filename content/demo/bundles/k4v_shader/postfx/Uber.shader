{ "Name": "Hidden/Post FX/Uber Shader", "RenderQueue": 2000 }
