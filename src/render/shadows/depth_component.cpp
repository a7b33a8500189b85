/*
 * Redirects the camera into pooled colour and depth textures before it renders, copies the depth
 * once the opaque objects are drawn, and afterwards sends the colour to the camera's own target.
 * The textures stay from frame to frame and are replaced when size or format changes. Without a
 * camera all of this is skipped.
 */
#include "src/render/shadows/depth_component.h"

#include "engine/render/shader.h"
#include "engine/scene/one_per_object.h"

using namespace tessel;

namespace K4V {

namespace {
constexpr CameraEvent kWhenDepth = CameraEvent::AfterForwardOpaque;
}

void DepthComponent::OnCreate()
{
    // A second component leaves m_Camera empty, and the other methods then do nothing with the
    // camera.
    if (!EndIfSecond(this))
        m_Camera = GetOwner()->Get<Camera>();
}

void DepthComponent::OnEnable()
{
    if (m_Camera)
        m_CmdDepthCopy.emplace("CopyDepth");
}

void DepthComponent::OnDisable()
{
    m_CmdDepthCopy.reset();
    // Disabled between the two callbacks, the camera would still draw into textures that go back
    // to the pool below, so it is detached first.
    if (m_Camera && m_ColorBuffer && m_ColorBuffer.Get() == m_Camera->GetColorBuffer()) // in the middle of its pass
        m_Camera->SetTargetBuffers(nullptr, nullptr);
    for (PooledTexture* target : {&m_ColorBuffer, &m_DepthBuffer, &m_CameraDepthTexture})
        target->GiveBack();
}

void DepthComponent::Fit(PooledTexture& target, const char* name, int depthBits, RenderTextureFormat format) const
{
    const TextureDescription wanted =
        ForThisDevice({m_Camera->GetPixelWidth(), m_Camera->GetPixelHeight(), depthBits, format});
    if (target && target->Fits(wanted))
        return;
    target = PooledTexture(wanted, name);
    // A pooled texture may hold the picture of an earlier user, so its contents are declared void.
    target->Discard();
}

void DepthComponent::OnBeforeRender()
{
    if (!m_Camera)
        return;
    using Format = RenderTextureFormat;
    Fit(m_ColorBuffer, "ColorBuffer", 0, m_Camera->GetAllowHdr() ? Format::Rgb111110Float : Format::Default);
    Fit(m_DepthBuffer, "DepthBuffer", 24, Format::Depth);
    m_Camera->SetTargetBuffers(m_ColorBuffer.Get(), m_DepthBuffer.Get());

    Fit(m_CameraDepthTexture, "CameraDepthTexture", 0, m_DepthRTFormat);
    Shader::SetGlobal(m_DepthMapID, m_CameraDepthTexture.Get());
    // Recorded anew for each render, since Fit may have replaced either texture.
    m_CmdDepthCopy->Clear();
    m_CmdDepthCopy->Blit(m_DepthBuffer.Get(), m_CameraDepthTexture.Get());
    m_Camera->AddCommands(kWhenDepth, &*m_CmdDepthCopy);
}

void DepthComponent::OnAfterRender()
{
    // The colour buffer is empty if the component was disabled during the pass; OnDisable has then
    // detached the camera already.
    if (!m_Camera || !m_ColorBuffer)
        return;
    RenderTexture::Blit(m_ColorBuffer.Get(), m_Camera->GetTarget());
    m_Camera->SetTargetBuffers(nullptr, nullptr);
    m_Camera->RemoveCommands(kWhenDepth, &*m_CmdDepthCopy);
}

void DescribeDepthComponent()
{
    Describe<DepthComponent, Component>("DepthComponent");
}

} // namespace K4V
