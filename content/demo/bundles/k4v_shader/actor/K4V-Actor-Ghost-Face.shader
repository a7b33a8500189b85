{ "Name": "K4V/Actor/Matcap-Ghost-Face", "RenderQueue": 3000 }
