/*
 * Blurs the screen around an object for a set time. The derived classes pick a camera in OnEnable
 * and call Begin, which makes the material and starts the redraw of that camera's image. OnFrame
 * then advances the time, reads the strength from a curve and hands it with the object's place on
 * the screen to Write, which each class turns into its own shader values. When the time is over
 * the object deactivates itself, and OnDisable stops the redraw.
 */
#include "src/effects/screen/screen_blurs.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/render/postfx/graphics_utils.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

namespace {

constexpr float kDispersionScale = 0.08f, kRadialScale = 0.05f; // at a strength of 1
constexpr float kLerpFactor = 2;
constexpr int kDownSample = 2;    // a shift
constexpr float kFarthest = 1e6f; // an object beside the camera has no place on the screen

} // namespace

void AScreenBlur::Begin(const char* shaderName)
{
    // Comes before the early returns, so each enable starts the effect from the beginning.
    m_CuretnUseTime = 0;
    if (!renderCamera)
        return;
    // The shader is kept from one enable to the next; only the material is made anew.
    if (!m_BlurShader)
        m_BlurShader = GraphicUtli::Find(shaderName);
    if (!m_BlurShader)
        return;
    m_BlurMat = new Material(m_BlurShader.Get());
    m_Redraw.Start(*renderCamera, CopyFormat(), std::bind_front(&AScreenBlur::DrawBack, this));
}

RenderTextureFormat AScreenBlur::CopyFormat() const
{
    // An HDR image has values above 1, which the 8-bit format would cut off. The float format has
    // no alpha channel.
    return renderCamera->GetAllowHdr() ? RenderTextureFormat::Rgb111110Float : RenderTextureFormat::Rgba32;
}

void AScreenBlur::DrawBack(CommandBuffer& commands, PropertyName copy, const TextureDescription&) const
{
    commands.Blit(copy, RenderTarget::Camera(), m_BlurMat.Get(), 0);
}

void AScreenBlur::OnFrame()
{
    if (!m_BlurMat || !renderCamera)
        return;
    m_CuretnUseTime += Time::Delta();
    // Written as a negation so that a Duration that is not a number ends the effect too, instead
    // of letting it run forever.
    if (!(m_CuretnUseTime <= Duration))
        return GetOwner()->SetActive(false);
    // The curve is read by the share of the time passed: 0.5 of 2 seconds reads it at 0.25. With a
    // Duration of 0 and no time passed yet, the division would be 0 by 0, so the end of the curve
    // is taken. The place is computed anew in each frame, so the blur follows the object.
    Write(EachWithin(renderCamera->WorldToViewport(GetTransform()->GetPosition()), -kFarthest, kFarthest),
          m_BlurScaleCurve->At(Duration > 0 ? m_CuretnUseTime / Duration : 1));
}

void AScreenBlur::OnDisable()
{
    // DrawBack uses the material, so the redraw stops before it is destroyed.
    m_Redraw.Stop();
    DestroyNow(m_BlurMat.Get());
}

void DispersionComponent::OnEnable()
{
    renderCamera = Camera::Main();
    Begin("Hidden/K4V/Dispersion-EF");
}

void DispersionComponent::Write(Vec3 center, float strength)
{
    m_BlurMat->Set("_DisCenter", center);
    m_BlurMat->Set("_DisBlurScale", strength * kDispersionScale);
    m_BlurMat->SetKeyword("_CT", IsTargetCenter);
}

void RadialBlurComponent::OnEnable()
{
    // Chosen anew at each enable, so a main camera that has changed in between is noticed.
    renderCamera = m_GivenCamera ? m_GivenCamera.Get() : Camera::Main();
    Begin("Hidden/K4V/RadialBlur-EF");
}

void RadialBlurComponent::DrawBack(CommandBuffer& commands, PropertyName copy,
                                   const TextureDescription& description) const
{
    if (!IsDownSample)
        return AScreenBlur::DrawBack(commands, copy, description);
    const PropertyName reduced("_RadialBlurTex");
    // The shift by 2 divides each side by 4: 1920 by 1080 becomes 480 by 270.
    commands.TakeTexture(reduced, ForThisDevice({description.m_Width >> kDownSample,
                                                 description.m_Height >> kDownSample, 0, description.m_Format}));
    commands.Blit(copy, reduced);
    // The source is still the full copy. The reduced one is not set on the material here; its name
    // is the link to the shader, so it may be given back only after this blit.
    commands.Blit(copy, RenderTarget::Camera(), m_BlurMat.Get(), 1);
    commands.GiveBack(reduced);
}

void RadialBlurComponent::Write(Vec3 center, float strength)
{
    m_BlurMat->Set("_LerpFactor", kLerpFactor);
    m_BlurMat->Set("_Center", center);
    m_BlurMat->Set("_BlurScale", strength * kRadialScale);
}

void DescribeScreenBlurs()
{
    Describe<AScreenBlur, Component>("AScreenBlur")
        .Data("Duration", &AScreenBlur::Duration)
        .Data("m_BlurScaleCurve", &AScreenBlur::m_BlurScaleCurve);
    Describe<DispersionComponent, AScreenBlur>("DispersionComponent")
        .Data("IsTargetCenter", &DispersionComponent::IsTargetCenter);
    // The data name "renderCamera" stands for m_GivenCamera, the choice made from outside. The
    // member called renderCamera is the one in use, and OnEnable overwrites it.
    Describe<RadialBlurComponent, AScreenBlur>("RadialBlurComponent")
        .Data("IsDownSample", &RadialBlurComponent::IsDownSample)
        .Data("renderCamera", &RadialBlurComponent::m_GivenCamera);
}
