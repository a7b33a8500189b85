/*
 * Makes bright parts of the image glow. Prepare works out from the image's height and the radius
 * how many times to halve, sets up the bloom material, and has Blur run the passes at once: down
 * through ever smaller textures, then up again, adding each size to the next. The uber material
 * gets the resulting texture and the strengths, and does the final mixing in its own pass.
 */
#include "src/render/postfx/effects/bloom.h"

using namespace tessel;

namespace {

enum BloomPass { kBrightPart, kFirstDownsample, kDownsample, kUpsample };
constexpr int kMostLevels = 16;

// The threshold is set in gamma values but compared with linear light: 0.5 becomes about 0.214, 1
// stays 1.
float ToLinear(float gamma) // sRGB
{
    return gamma <= 0.04045f ? gamma / 12.92f : std::pow((gamma + 0.055f) / 1.055f, 2.4f);
}

} // namespace

void BloomComponent::Prepare(RenderTexture& source, Material& uber, Texture* autoExposure)
{
    const float halfHeight = std::max(1, source.GetHeight() / 2);
    // Each doubling of the height adds one level, so the glow keeps its share of the image. For a
    // height of 1080 and a radius of 4 this is 9.08 + 4 - 8 = 5.08: five levels and a sample scale
    // of 0.58.
    const float reach = std::log2(halfHeight) + Within(settings().bloom.radius, -100, 100) - 8;
    const int levels = std::clamp(static_cast<int>(std::floor(reach)), 1, kMostLevels);
    const float sampleScale = 0.5f + glm::fract(reach); // makes up for what whole levels leave over

    Material& material = *MaterialOf("Hidden/Post FX/Bloom");
    SetPrefilter(material);
    material.Set("_AutoExposure", autoExposure);
    material.Set("_SampleScale", sampleScale);

    const BloomSettings::LensDirt& dirt = settings().lensDirt;
    uber.SetKeyword("BLOOM", true);
    // Blur draws right away, so the material's values must be set before this line.
    uber.Set("_BloomTex", Blur(source, material, levels));
    uber.Set("_Bloom_Settings", Vec2(sampleScale, Within(settings().bloom.intensity, 0, 1000)));
    uber.Set("_Bloom_DirtTex", dirt.texture ? dirt.texture.Get() : Texture::Black());
    uber.Set("_Bloom_DirtIntensity", dirt.texture ? Within(dirt.intensity, 0, 1000) : 0);
}

// Of a brightness b there glows max(b - threshold, z * clamp(b - x, 0, y)²): a parabola that rises from nothing and
// meets the straight line with its slope.
void BloomComponent::SetPrefilter(Material& material) const
{
    const BloomSettings::Bloom& bloom = settings().bloom;
    const float threshold = ToLinear(Within(bloom.threshold, 0, 100));
    // The lower bound keeps the division below from meeting a zero when threshold or softKnee is
    // 0.
    const float knee = std::max(threshold * Within(bloom.softKnee, 0, 1), 0.0001f);
    material.Set("_Threshold", threshold);
    // For a threshold of 1 and a knee of 0.5 this is (0.5, 1, 0.5): a brightness of 1 glows with
    // 0.125, and 1.5 with 0.5, where the line takes over.
    material.Set("_Curve", Vec3(threshold - knee, 2 * knee, 1 / (4 * knee)));
    material.Set("_PrefilterOffs", bloom.antiFlicker ? -0.5f : 0); // between pixels, so that no single one flashes
    material.SetKeyword("ANTI_FLICKER", bloom.antiFlicker);
}

RenderTexture* BloomComponent::Blur(RenderTexture& source, Material& material, int levels) const
{
    RenderTextureFactory& textures = *context->renderTextureFactory;
    const auto halve = [&](RenderTexture* from, int pass) {
        RenderTexture* half = textures.Get(from->GetWidth() / 2, from->GetHeight() / 2);
        RenderTexture::Blit(from, half, &material, pass);
        return half;
    };
    RenderTexture* bright = halve(&source, kBrightPart);
    // From 1920 by 1080 the bright part has 960 by 540, and the first level 480 by 270, which is
    // also the size of the result.
    std::vector<RenderTexture*> pyramid{halve(bright, kFirstDownsample)};
    textures.Release(bright);
    while (std::ssize(pyramid) < levels)
        pyramid.push_back(halve(pyramid.back(), kDownsample));

    // With a single level the loop does not run and that level itself is returned.
    RenderTexture* sum = pyramid.back();
    for (auto base = pyramid.rbegin() + 1; base != pyramid.rend(); ++base) {
        // The new sum has the size of the level being added, and the old one becomes the smaller
        // source of the pass.
        RenderTexture* smaller = std::exchange(sum, textures.Get(**base, true));
        material.Set("_BaseTex", *base);
        RenderTexture::Blit(smaller, sum, &material, kUpsample);
    }
    return sum;
}

void DescribeBloomModel()
{
    using S = BloomModel::Settings;
    // Both nested groups come first, then the model that holds them under the names bloom and
    // lensDirt.
    Describe<S::Bloom>("BloomModel.BloomSettings")
        .Data("intensity", &S::Bloom::intensity)
        .Data("threshold", &S::Bloom::threshold)
        .Data("softKnee", &S::Bloom::softKnee)
        .Data("radius", &S::Bloom::radius)
        .Data("antiFlicker", &S::Bloom::antiFlicker);
    Describe<S::LensDirt>("BloomModel.LensDirtSettings")
        .Data("texture", &S::LensDirt::texture)
        .Data("intensity", &S::LensDirt::intensity);
    DescribeModel<BloomModel>("BloomModel").Data("bloom", &S::bloom).Data("lensDirt", &S::lensDirt);
}
