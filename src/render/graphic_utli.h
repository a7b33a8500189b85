// Shaders by their name.
#pragma once
#include "engine/render/material.h"

struct GraphicUtli {
    static tessel::Shader* Find(const std::string& shaderName); // none, with an error line, when unknown
};
