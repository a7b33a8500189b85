/*
 * Keeps a 2 by 2 texture with the flare's intensity up to date and makes it known to shaders as a
 * global. OnEnable builds the material, the texture and the two commands once; OnFrame then only
 * refreshes the parameters and checks whether the flare's material or the main camera has changed.
 * Without the shader there is no material, and OnFrame returns at once.
 */
#include "src/effects/screen/auto_lens_flare_intensity.h"

#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "src/render/material_wishes.h"
#include "src/render/postfx/graphics_utils.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

namespace {

constexpr const char* kIntensity = "_LensFlareIntensity";
constexpr const char* kKeyword = "_AUTO_LENS_FLARE_INTENSITY";

} // namespace

void AutoLensFlareIntensity::OnEnable()
{
    Shader* shader = GraphicUtli::Find("Hidden/K4V/AutoLensFlareIntensity");
    if (!shader)
        return;
    material = new Material(shader);
    SetParameter();
    rt = PooledTexture(ForThisDevice({2, 2, 0, RenderTextureFormat::R8}), kIntensity);
    commandBuffer.Blit(nullptr, rt.Get(), material.Get(), 0);
    commandBuffer.SetGlobalTexture(kIntensity, rt.Get());

    TellFlare();
    TryAddCommandBuffer();
}

void AutoLensFlareIntensity::SetParameter()
{
    // With the default fields this passes (0.2, 5, 0), as Fade goes in tenfold.
    material->Set("_LensFlareParameter", Vec3(Radius, Fade * 10, Offset));
}

void AutoLensFlareIntensity::TellFlare()
{
    const Renderer* renderer = GetOwner()->Get<Renderer>();
    Material* flare = renderer ? renderer->GetSharedMaterial() : nullptr; // which other flares may share
    if (m_Flare == flare)
        return;
    // The copy already carries our keyword, which would otherwise pass for its own setting and
    // stay on after us. This has to run while m_Flare still names the old material.
    if (m_Flare && flare) // a look or a clip has given the renderer a copy of its own, with the keyword as we had it
        MaterialWishes::Keyword(*flare, kKeyword).SetOriginal(MaterialWishes::Keyword(*m_Flare, kKeyword).Original());
    m_Flare = flare;
    m_FlareReadsIt = flare ? MaterialWishes::Keyword(*flare, kKeyword).Want(true) : nullptr;
}

void AutoLensFlareIntensity::TryAddCommandBuffer()
{
    // Checked in every frame, so the commands move along when another camera becomes the main one,
    // and are not attached twice to the same one.
    if (Camera* main = Camera::Main(); main && main != commandBuffer.AttachedTo())
        commandBuffer.Attach(*main, CameraEvent::AfterForwardOpaque);
}

void AutoLensFlareIntensity::OnFrame()
{
    if (!material)
        return;
    SetParameter();
    TellFlare();
    TryAddCommandBuffer();
}

void AutoLensFlareIntensity::OnDisable()
{
    // The camera lets go of the commands before the texture and the material that they use are
    // given up.
    commandBuffer.Detach();
    commandBuffer.Clear();
    rt.GiveBack();
    // The renderer may have received a copy of the material since the last frame. Our wish moves
    // to that copy first, so that the reset below takes the keyword off the material in use.
    // Without a wish there is nothing to move, and calling this would make one.
    if (m_FlareReadsIt)
        TellFlare();
    m_FlareReadsIt.reset();
    m_Flare = nullptr;
    DestroyNow(material.Get());
}

void DescribeAutoLensFlareIntensity()
{
    using A = AutoLensFlareIntensity;
    Describe<A, Component>("AutoLensFlareIntensity")
        .Data("Radius", &A::Radius)
        .Data("Fade", &A::Fade)
        .Data("Offset", &A::Offset);
}
