// Shaders by their name. Stands in for the registry that knows in which bundle each of them lies: it finds loaded ones.
#pragma once
#include "engine/render/material.h"

struct GraphicUtli {
    static tessel::Shader* Find(const std::string& shaderName); // none, with an error line, when unknown
};
