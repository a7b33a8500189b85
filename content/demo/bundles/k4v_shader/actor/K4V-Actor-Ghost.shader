{ "Name": "K4V/Actor/Matcap-Ghost", "RenderQueue": 3000 }
