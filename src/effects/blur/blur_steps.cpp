#include "src/effects/blur/blur_steps.h"

#include "engine/render/pooled_texture.h"
#include "src/render/shaders/graphic_utli.h"

#include <cmath>

using namespace tessel;

TextureDescription BlurSteps::Size(int width, int height, int shift)
{
    shift = std::clamp(shift, 0, 31);
    return ForThisDevice({width >> shift, height >> shift});
}

float BlurSteps::Strength(float first, float spread, int step)
{
    const float strength = first + spread * static_cast<float>(step);
    return std::isfinite(strength) ? strength : first;
}

void BlurSteps::Record(CommandBuffer& list, const RenderTarget& image, const RenderTarget& scratch, Material& blur,
                       int steps, float first, float spread)
{
    if (!blur.GetShader())
        return;
    for (int step = 0; step < Count(steps); ++step) {
        PropertyBlock values; // on the material, the last step's strength would count for all
        values.Set("_BlurSize", Strength(first, spread, step));
        list.Blit(image, scratch, &blur, 0, values);
        list.Blit(scratch, image, &blur, 1, values);
    }
}

void BlurSteps::Run(RenderTexture& image, Material& blur, int steps, float spread)
{
    const PooledTexture scratch({image.GetWidth(), image.GetHeight()}, "BlurScratch");
    CommandBuffer list;
    Record(list, &image, scratch.Get(), blur, steps, 1, spread);
    list.ExecuteNow();
}

Material& NeedMaterial(Ref<Material>& kept, const std::string& shaderName)
{
    if (!kept)
        kept = new Material(GraphicUtli::Find(shaderName));
    return *kept;
}
