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

    const Renderer* renderer = GetOwner()->Get<Renderer>();
    if (Material* flare = renderer ? renderer->GetSharedMaterial() : nullptr) // which other flares may share
        m_FlareReadsIt = MaterialWishes::Keyword(*flare, kKeyword).Want(true);
    TryAddCommandBuffer();
}

void AutoLensFlareIntensity::SetParameter()
{
    material->Set("_LensFlareParameter", Vec3(Radius, Fade * 10, Offset));
}

void AutoLensFlareIntensity::TryAddCommandBuffer()
{
    if (Camera* main = commandBuffer.AttachedTo() ? nullptr : Camera::Main())
        commandBuffer.Attach(*main, CameraEvent::AfterForwardOpaque);
}

void AutoLensFlareIntensity::OnFrame()
{
    if (!material)
        return;
    SetParameter();
    TryAddCommandBuffer();
}

void AutoLensFlareIntensity::OnDisable()
{
    commandBuffer.Detach();
    commandBuffer.Clear();
    rt.GiveBack();
    m_FlareReadsIt.reset();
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
