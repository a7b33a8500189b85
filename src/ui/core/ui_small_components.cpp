/*
 * Two components begin when they are enabled and end by themselves: one adds up frame time until
 * each delay has run out, the other subscribes to a camera event, copies the render target at the
 * first matching call and unsubscribes.
 */
#include "src/ui/core/ui_small_components.h"

#include "engine/core/log.h"
#include "engine/scene/time.h"

namespace {
// An entry whose delay is at or below this is not marked alive, so neither OnEnable nor OnFrame
// switches its object.
constexpr float kLeastDelay = 0.00001f;
constexpr int kShotSize = 256;
} // namespace

void ActiveDelayCompnent::OnEnable()
{
    m_PlayedTime = 0;
    for (Delayer& delayer : m_Delayers)
        if (delayer.gameObject && delayer.delay > kLeastDelay) {
            delayer.alive = true;
            delayer.gameObject->SetActive(m_IsActive);
        }
}

void ActiveDelayCompnent::OnFrame()
{
    m_PlayedTime += tessel::Time::Delta();
    for (Delayer& delayer : m_Delayers)
        if (delayer.alive && delayer.delay <= m_PlayedTime) {
            delayer.alive = false;
            if (delayer.gameObject)
                delayer.gameObject->SetActive(!m_IsActive);
        }
}

void UIScreenShotComponent::ShowOnImage(tessel::Texture* texture)
{
    if (auto* image = GetOwner()->Get<tessel::RawImage>())
        image->SetTexture(texture);
}

void UIScreenShotComponent::OnEnable()
{
    tessel::Camera::s_BeforeRender.Add({this, &UIScreenShotComponent::Shot});
    rt = new tessel::RenderTexture(kShotSize, kShotSize);
    rt->SetName("Shot");
    ShowOnImage(rt.Get());
    tessel::Log::Write(tessel::LogKind::Message, std::to_string(tessel::Time::Frame()));
}

void UIScreenShotComponent::Shot(tessel::Camera* c)
{
    if (CaptureCamera != c)
        return;
    tessel::CommandBuffer commands;
    commands.CopyCurrentTarget(rt.Get());
    commands.ExecuteNow();
    tessel::Camera::s_BeforeRender.Remove({this, &UIScreenShotComponent::Shot});
    tessel::Log::Write(tessel::LogKind::Message, std::to_string(tessel::Time::Frame()));
}

void UIScreenShotComponent::OnDisable()
{
    // Shot unsubscribes itself, but the component may be disabled before its camera has come.
    tessel::Camera::s_BeforeRender.Remove({this, &UIScreenShotComponent::Shot});
    if (!rt)
        return;
    // Goes before DestroyNow, or the image would be left with a destroyed texture.
    ShowOnImage(tessel::Texture::Black());
    tessel::DestroyNow(rt.Get());
}
