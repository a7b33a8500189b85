{ "Name": "K4V/Actor/SketchBlack", "RenderQueue": 2000 }
