/*
 * Keeps a blurred still of one camera's image and shows it in the raw image on the same object. A
 * request picks the camera and the event, sizes the texture, records a command list and hangs it
 * on the camera, which fills the texture when it draws; OnFrame takes the list off afterwards. The
 * count of drawn frames tells whether the camera has had its turn. If the object is hidden before
 * that, the capture stays due, and OnEnable attaches the list already recorded.
 */
#include "src/effects/blur/k4v_ui_blur_helper.h"

#include "engine/ui/image.h"
#include "src/base/log/log_wrapper.h"
#include "src/effects/blur/blur_steps.h"
#include "src/ui/core/hierarchy_path.h"

using namespace tessel;

namespace {

constexpr int kScreenStillWidth = 512;

Texture* renderTexture2Texture2D(RenderTexture& rt)
{
    RenderTexture* active = RenderTexture::GetActive();
    // Pixels are read from the active target, so the still is made active for the copy and the
    // former target is put back after it.
    RenderTexture::SetActive(&rt);
    auto* copy = new Texture(rt.GetWidth(), rt.GetHeight(), TextureFormat::Rgb24);
    copy->SetWrapMode(WrapMode::Clamp);
    copy->ReadPixels({0, 0, static_cast<float>(rt.GetWidth()), static_cast<float>(rt.GetHeight())}, 0, 0);
    copy->Apply();
    RenderTexture::SetActive(active);
    return copy;
}

} // namespace

RenderTexture* K4VUIBlurHelper::RefreshBlurTexture()
{
    // The flag decides, not a 0 in the fields, since they are overwritten here. The multiplication
    // comes first: on a screen of 1920 by 1080, 1080 * 512 / 1920 gives 288, whereas 1080 / 1920
    // would be cut to 0.
    if (m_FollowsScreen) {
        width = kScreenStillWidth;
        height = Screen::GetWidth() == 0 ? 0 : Screen::GetHeight() * kScreenStillWidth / Screen::GetWidth();
    }
    return BlurTexture(width, height, blurTimes);
}

RenderTexture* K4VUIBlurHelper::BlurTexture(int32_t w, int32_t h, int32_t b)
{
    m_CaptrueCmd.DetachFromImage();
    m_CurentCapturedEvent = ChooseCamera();
    if (!m_CurentCapturingCamera)
        return m_CaptureRT.Get();

    // RecordCapture reads the size from this texture, so it has to exist first.
    m_CaptureRT.Ensure(BlurSteps::Size(w, h), "blurCapture");
    RecordCapture(b);
    Capture();

    if (auto* image = GetOwner()->Get<RawImage>()) {
        image->SetTexture(m_CaptureRT.Get());
        image->SetEnabled(true);
        image->SetTint(Color::White());
    }
    return m_CaptureRT.Get();
}

CameraEvent K4VUIBlurHelper::ChooseCamera()
{
    if (UseAllCamerasCapture) {
        const std::vector<Camera*> cameras = Camera::All();
        m_CurentCapturingCamera = cameras.empty() ? nullptr : cameras.back();
        return CameraEvent::AfterForwardAlpha;
    }
    if (m_OwnerCamera)
        m_CurentCapturingCamera = m_OwnerCamera;
    return UseOwnerCamera ? CameraEvent::AfterForwardAlpha : CameraEvent::BeforeForwardOpaque;
}

void K4VUIBlurHelper::Capture()
{
    m_IsDue = !IsRunning();
    m_CaptureFrameCount = Camera::DrawnFrames();
    if (!m_IsDue && m_CurentCapturingCamera)
        m_CaptrueCmd.AttachToImage(*m_CurentCapturingCamera, m_CurentCapturedEvent);
}

void K4VUIBlurHelper::RecordCapture(int32_t steps)
{
    const PropertyName scratch = "K4VCTempTarget";
    RenderTexture* still = m_CaptureRT.Get();
    m_CaptrueCmd.Clear();
    m_CaptrueCmd.Blit(RenderTarget::Camera(), still);
    m_CaptrueCmd.TakeTexture(scratch, BlurSteps::Size(still->GetWidth(), still->GetHeight(), 1));
    BlurSteps::Record(m_CaptrueCmd, still, scratch, NeedMaterial(m_BlurMat, BlurSteps::kShader), steps, 1, 0.1f);
    m_CaptrueCmd.GiveBack(scratch);
}

void K4VUIBlurHelper::CleanRenderTexture()
{
    m_CaptureRT.Drop();
    releaseCacheTex();
    m_CaptrueCmd.DetachFromImage();
    DestroyAndForget(m_BlurMat);
    m_CaptrueCmd.Clear();
    // Otherwise OnEnable would attach the list that was just cleared.
    m_IsDue = false;
}

void K4VUIBlurHelper::OnEnable()
{
    if (m_IsDue)
        Capture();
}

void K4VUIBlurHelper::OnStart()
{
    NeedMaterial(m_BlurMat, BlurSteps::kShader);
}

void K4VUIBlurHelper::OnFrame()
{
    // A list attached at count 10 stays on while the count is 10 and goes at 11, so the still is
    // not taken over again.
    if (Camera::DrawnFrames() > m_CaptureFrameCount)
        m_CaptrueCmd.DetachFromImage();
    // From here on the still has lost its contents and no list is about to fill it, so the copy
    // made at the pause is shown instead.
    if (!m_CaptureRT || m_CaptureRT->IsCreated() || m_CaptrueCmd.AttachedTo())
        return;
    if (!cacheTex)
        LogWrapper::LogError("K4VUIBlurHelper:!rt.IsCreated() at" + HierarchyPath(*GetTransform()) + ": no cache " +
                             GetOwner()->GetName());
    else if (auto* image = GetOwner()->Get<RawImage>())
        image->SetTexture(cacheTex.Get());
}

void K4VUIBlurHelper::OnDisable()
{
    // Tested before the list is taken off, since afterwards nothing would be attached. An equal
    // count means that the camera has not drawn yet; a capture that was due already stays due.
    m_IsDue = m_IsDue || (m_CaptrueCmd.AttachedTo() && Camera::DrawnFrames() == m_CaptureFrameCount);
    m_CaptrueCmd.DetachFromImage();
}

void K4VUIBlurHelper::OnPause(bool paused)
{
    if (!paused || !m_CaptureRT)
        return;
    if (!m_CaptureRT->IsCreated())
        return LogWrapper::LogError("K4VUIBlurHelper:Cached RenderTexture failed:" + HierarchyPath(*GetTransform()));
    releaseCacheTex();
    cacheTex = renderTexture2Texture2D(*m_CaptureRT);
}

void K4VUIBlurHelper::releaseCacheTex()
{
    LogWrapper::LogDebug("K4VUIBlurHelper releaseCacheTex " + GetOwner()->GetName());
    DestroyAndForget(cacheTex);
}

void DescribeK4VUIBlurHelper()
{
    using H = K4VUIBlurHelper;
    Describe<H, Component>("K4VUIBlurHelper")
        .Data("width", &H::width)
        .Data("height", &H::height)
        .Data("blurTimes", &H::blurTimes)
        .Stored("OwnerCamera", &H::GetOwnerCamera, &H::SetOwnerCamera)
        .Data("UseAllCamerasCapture", &H::UseAllCamerasCapture)
        .Data("UseOwnerCamera", &H::UseOwnerCamera)
        .Method("RefreshBlurTexture", &H::RefreshBlurTexture)
        .Method("BlurTexture", &H::BlurTexture)
        .Method("CleanRenderTexture", &H::CleanRenderTexture)
        .Method("OnEnable", &H::OnEnable);
}
