{ "Name": "Hidden/gpu" }
