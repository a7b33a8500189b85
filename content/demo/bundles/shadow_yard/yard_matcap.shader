{ "Name": "K4V/Actor/Matcap-Standard", "RenderQueue": 2000, "Properties": { "_ScaleParam": [0, 0, 0, 0] } }
