/*
 * Generates a small noise tile on the GPU each time the effect is prepared, then hands it to the
 * uber material with its strength, its number of repeats and a shifting offset.
 */
#include "src/render/postfx/effects/grain.h"

#include "engine/scene/time.h"

using namespace tessel;

namespace {

enum GrainPass { kGrey, kColored };
constexpr int kTilePixels = 128;
constexpr int kOffsets = 256; // frames until the tile lies in the same place again

} // namespace

bool GrainComponent::HasWork() const
{
    return settings().intensity > 0 && SystemInfo::Supports(RenderTextureFormat::RgbaHalf);
}

void GrainComponent::Prepare(Material& uber)
{
    Material* generator = MaterialOf("Hidden/Post FX/Grain Generator");
    // Only the fraction of the time is passed on, so the phase stays below 1 however long the
    // program runs.
    generator->Set("_Phase", glm::fract(Time::UnscaledNow()));
    RenderTexture* tile = m_GrainLookupRT.Ensure(
        {kTilePixels, kTilePixels, 0, RenderTextureFormat::RgbaHalf, FilterMode::Bilinear, WrapMode::Repeat, true},
        "Grain Lookup Texture");
    // The blit names no target and draws into the active one.
    RenderTexture::SetActive(tile);
    GraphicsUtils::Blit(generator, settings().colored ? kColored : kGrey);

    // At size 1, an image of 1280 by 720 takes 10 by 5.625 tiles.
    const Vec2 repeats = Vec2(context->width(), context->height()) / (kTilePixels * Within(settings().size, 0.25f, 4));
    uber.SetKeyword("GRAIN", true);
    uber.Set("_GrainTex", tile);
    uber.Set("_Grain_Params1", EachWithin(Vec2(settings().luminanceContribution, settings().intensity), 0, 1));
    // The index runs from 1 to 256, leaving out 0, whose Halton point is the corner (0, 0).
    uber.Set("_Grain_Params2", Vec4(repeats, HaltonPoint(Time::Frame() % kOffsets + 1)));
}

void DescribeGrainModel()
{
    using S = GrainModel::Settings;
    DescribeModel<GrainModel>("GrainModel")
        .Data("colored", &S::colored)
        .Data("intensity", &S::intensity)
        .Data("size", &S::size)
        .Data("luminanceContribution", &S::luminanceContribution);
}
