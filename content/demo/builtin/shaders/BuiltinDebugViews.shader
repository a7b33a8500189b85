{ "Name": "Hidden/Post FX/Builtin Debug Views" }
