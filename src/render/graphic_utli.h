// Shaders by their name.
#pragma once
#include "engine/core/asset.h"

#include <string>

struct GraphicUtli {
    static tessel::Asset* Find(const std::string& shaderName); // none when unknown
};
