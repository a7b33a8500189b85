/*
 * Copies the current render target into a texture of its own, once per enabling, and shows it on
 * the raw image beside it. OnEnable hooks Shot into the event before rendering, Shot unhooks
 * itself after the copy, and OnDisable replaces and destroys the texture.
 */
#include "src/ui/core/components/ui_screen_shot_component.h"

#include "engine/core/log.h"
#include "engine/scene/time.h"
#include "engine/ui/image.h"

namespace {
constexpr int kShotSize = 256;
} // namespace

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
    // Other cameras leave the hook in place, so the shot waits for the chosen one.
    if (CaptureCamera != c)
        return;
    tessel::CommandBuffer commands;
    commands.Blit(tessel::RenderTarget::Current(), rt.Get());
    commands.ExecuteNow();
    tessel::Camera::s_BeforeRender.Remove({this, &UIScreenShotComponent::Shot});
    tessel::Log::Write(tessel::LogKind::Message, std::to_string(tessel::Time::Frame()));
}

void UIScreenShotComponent::OnDisable()
{
    // Needed when the component is disabled before its camera has rendered, as Shot has not
    // removed itself then.
    tessel::Camera::s_BeforeRender.Remove({this, &UIScreenShotComponent::Shot});
    if (!rt)
        return;
    // The image lets go of the texture before it is destroyed.
    ShowOnImage(tessel::Texture::Black());
    tessel::DestroyNow(rt.Get());
}

void DescribeUIScreenShotComponent()
{
    tessel::Describe<UIScreenShotComponent, tessel::Component>("UIScreenShotComponent")
        .Data("CaptureCamera", &UIScreenShotComponent::CaptureCamera);
}
