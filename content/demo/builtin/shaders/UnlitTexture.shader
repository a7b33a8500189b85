{ "Name": "Unlit/Texture" }
