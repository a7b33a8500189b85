// What clips and looks want of one material at the same time. Each holds the answer for as long as he wants it; with
// the last one the material is as it was, in whatever order they end.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/renderer.h"

struct MaterialWishes {
    using Value = std::optional<tessel::ShaderValue>; // none: the shader's start value counts

    static tessel::Wishes<tessel::Ref<tessel::Shader>> Shader(tessel::Material& material);
    static tessel::Wishes<bool> Keyword(tessel::Material& material, const std::string& keyword);
    static tessel::Wishes<Value> Property(tessel::Material& material, tessel::PropertyName name);
    // For a value in the property block of a slot, which clips write in every frame: whoever holds this writes it.
    [[nodiscard]] static tessel::Wish Borrow(tessel::Renderer& renderer, int slot, tessel::PropertyName name);

    // As they are without any wish for the shader.
    static tessel::Shader* OwnShader(tessel::Material& material);
    static int OwnRenderQueue(tessel::Material& material);
};
