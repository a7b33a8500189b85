// Components that carry textures or a material for a renderer.
#pragma once
#include "engine/render/renderer.h"

// Puts its textures into the block of the whole renderer, beside what is there, whenever it is enabled.
class MaterialPropertyBlockController : public tessel::Component {
public:
    void SetPropertyBlock(); // nothing unless there are as many names as textures
    void OnEnable() override { SetPropertyBlock(); }

    tessel::Ref<tessel::Renderer> currentRender;
    std::vector<std::string> textureNames;
    std::vector<tessel::Ref<tessel::Texture>> textures;
};

class MaterialRef : public tessel::Component {
public:
    tessel::Ref<tessel::Material> mat;
};

void DescribeMaterialHolders();
