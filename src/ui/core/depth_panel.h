// A panel over all screens, for the input lock and the black sides.
#pragma once
#include "src/ui/core/ui_layer_manager_helper.h"

// An instance of the template under a special depth, its canvas drawn by that depth's camera. None without the
// template.
tessel::SceneObject* MakePanel(const char* name, const UIDepthCamera& depth, const char* canvasPath);
