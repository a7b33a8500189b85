#include "src/render/shadows/depth_component.h"

#include "engine/render/shader.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"

using namespace tessel;

namespace K4V {

namespace {
constexpr CameraEvent kWhen = CameraEvent::AfterForwardOpaque;
}

void DepthComponent::OnCreate()
{
    if (GetOwner()->Get<DepthComponent>() == this) {
        m_Camera = GetOwner()->Get<Camera>();
        return;
    }
    LogWrapper::LogError("\"" + GetOwner()->GetName() + "\" has a DepthComponent already: the second is removed.");
    Destroy(this);
}

void DepthComponent::OnEnable()
{
    if (m_Camera)
        m_CmdDepthCopy.emplace("CopyDepth");
}

void DepthComponent::OnDisable()
{
    m_CmdDepthCopy.reset();
    // The pool hands the textures to others: nothing may go on pointing to them.
    if (m_Camera && m_ColorBuffer && m_ColorBuffer == m_Camera->GetColorBuffer())
        m_Camera->SetTargetBuffers(nullptr, nullptr);
    if (m_CameraDepthTexture && m_CameraDepthTexture.Get() == Shader::GetGlobal(m_DepthMapID).To<Texture*>())
        Shader::SetGlobal(m_DepthMapID, nullptr);
    for (Target* target : {&m_ColorBuffer, &m_DepthBuffer, &m_CameraDepthTexture})
        RenderTexture::GiveBack(std::exchange(*target, nullptr).Get());
}

void DepthComponent::Fit(Target& target, const char* name, int depthBits, RenderTextureFormat format) const
{
    const int width = m_Camera->GetPixelWidth(), height = m_Camera->GetPixelHeight();
    if (target && target->GetWidth() == width && target->GetHeight() == height)
        return;
    RenderTexture::GiveBack(std::exchange(target, nullptr).Get());
    target = RenderTexture::Take({width, height, depthBits, format});
    target->SetName(name);
    target->Discard();
}

void DepthComponent::OnBeforeRender()
{
    if (!m_Camera)
        return;
    using Format = RenderTextureFormat;
    const bool isHdr = m_Camera->GetAllowHdr() && SystemInfo::Supports(Format::Rgb111110Float);
    Fit(m_ColorBuffer, "ColorBuffer", 0, isHdr ? Format::Rgb111110Float : Format::Default);
    Fit(m_DepthBuffer, "DepthBuffer", 24, Format::Depth);
    m_Camera->SetTargetBuffers(m_ColorBuffer.Get(), m_DepthBuffer.Get());

    Fit(m_CameraDepthTexture, "CameraDepthTexture", 0, m_DepthRTFormat);
    Shader::SetGlobal(m_DepthMapID, m_CameraDepthTexture);
    m_CmdDepthCopy->Clear();
    m_CmdDepthCopy->Blit(m_DepthBuffer.Get(), m_CameraDepthTexture.Get());
    m_Camera->AddCommands(kWhen, &*m_CmdDepthCopy);
}

void DepthComponent::OnAfterRender()
{
    if (!m_Camera || !m_ColorBuffer)
        return;
    RenderTexture::Blit(m_ColorBuffer.Get(), nullptr);
    m_Camera->SetTarget(nullptr);
    m_Camera->RemoveCommands(kWhen, &*m_CmdDepthCopy);
}

void DescribeDepthComponent()
{
    Describe<DepthComponent, Component>("DepthComponent");
}

} // namespace K4V
