/*
 * Draws light shafts in half resolution: one pass extracts the bright parts, three spread them,
 * and a last one adds them to the scene or shows them alone. Render packs the settings into one
 * vector array and records these blits, taking and returning its two textures in the same list.
 * Without the shader the image is copied unchanged.
 */
#include "src/effects/screen/tyndall.h"

using namespace tessel;

namespace {

enum TyndallPass { kExtract, kSpread1, kSpread2, kSpread3, kCombine, kBlurOnly };

// The order is fixed by the shader: colour and threshold, then centre, intensity and samples, then
// the three radii and the range, then the noise weight.
std::vector<Vec4> ParamsOf(const Tyndall& rays)
{
    const Color& color = rays.color->m_Value;
    return {{color.r, color.g, color.b, rays.threshold->m_Value},
            {rays.center->m_Value, rays.intensity->m_Value, rays.samples->m_Value},
            {rays.radius->m_Value, rays.range->m_Value},
            {rays.noiseWeight->m_Value, 0, 0, 0}};
}

} // namespace

void TyndallRenderer::Render(const Tyndall& settings, VolumeContext& context)
{
    CommandBuffer& commands = context.m_Commands;
    Material* material = m_Materials.Find("Hidden/K4V/Tyndall");
    if (!material)
        return commands.Blit(context.m_Source, context.m_Destination);

    const PropertyName temp0("Temp0"), temp1("Temp1");
    // Integer division rounds down, so a width of 1279 gives 639.
    const TextureDescription half =
        ForThisDevice({context.m_Width / 2, context.m_Height / 2, 0, context.m_SourceFormat});
    material->Set("_Params", ParamsOf(settings));
    commands.BeginSample("Tyndall");
    commands.TakeTexture(temp0, half);
    commands.TakeTexture(temp1, half);
    commands.Blit(context.m_Source, temp0, material, kExtract);
    // A pass cannot read the texture it writes, so the two take turns; after three steps the
    // result is in temp1.
    commands.Blit(temp0, temp1, material, kSpread1);
    commands.Blit(temp1, temp0, material, kSpread2);
    commands.Blit(temp0, temp1, material, kSpread3);
    commands.SetGlobalTexture("_CombineTex", temp1);
    if (settings.blurOnlyMode->m_Value)
        commands.Blit(temp1, context.m_Destination, material, kBlurOnly);
    else
        commands.Blit(context.m_Source, context.m_Destination, material, kCombine);
    commands.GiveBack(temp0);
    commands.GiveBack(temp1);
    commands.EndSample("Tyndall");
}

void DescribeTyndall()
{
    Describe<Tyndall, VolumeEffect>("Tyndall")
        .Data("center", &Tyndall::center)
        .Data("intensity", &Tyndall::intensity)
        .Data("samples", &Tyndall::samples)
        .Data("threshold", &Tyndall::threshold)
        .Data("range", &Tyndall::range)
        .Data("radius", &Tyndall::radius)
        .Data("color", &Tyndall::color)
        .Data("noiseWeight", &Tyndall::noiseWeight)
        .Data("blurOnlyMode", &Tyndall::blurOnlyMode);
}
