// What all blurs share. One step goes from the image into a scratch texture through pass 0 and back through pass 1, as
// strong as "_BlurSize" says.
#pragma once
#include "engine/render/command_buffer.h"
#include "engine/render/material.h"

#include <algorithm>

// Sizes, shifts and counts come from scripts and templates: any number gives something that can be drawn.
struct BlurSteps {
    static constexpr const char* kShader = "K4V/UI/K4VUIBlur";
    static constexpr int kMost = 256; // far more than can be seen, and few enough not to stall a frame

    static tessel::TextureDescription Size(int width, int height, int shift = 0); // each side shifted to the right
    static int Count(int steps) { return std::clamp(steps, 0, kMost); }
    static float Strength(float first, float spread, int step); // `first` when the spread is no number

    // Step i has the strength first + spread × i. Without the shader there are none: the image stays sharp.
    static void Record(tessel::CommandBuffer& list, const tessel::RenderTarget& image,
                       const tessel::RenderTarget& scratch, tessel::Material& blur, int steps, float first,
                       float spread);
    // At once, from strength 1, through a texture of the pool. The active target stays.
    static void Run(tessel::RenderTexture& image, tessel::Material& blur, int steps, float spread);
};

// The material in `kept`; a new one of that shader when there is none. A shader that is missing is one error line, and
// a material without it: nothing may be drawn through that.
tessel::Material& NeedMaterial(tessel::Ref<tessel::Material>& kept, const std::string& shaderName);

// Forgets it at once, so that what is needed again within the frame is made anew.
template <class T>
void DestroyAndForget(tessel::Ref<T>& kept)
{
    tessel::Destroy(std::exchange(kept, nullptr).Get());
}
