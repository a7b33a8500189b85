{ "Name": "Hidden/BSplineResampling", "RenderQueue": 2000 }
