// The blurred still behind a panel. A camera takes it once, in the frame in which it is asked for or first shown, and
// the raw image on this object shows it from then on. At a pause it is copied, as the device may lose it in the
// background.
#pragma once
#include "engine/render/kept_texture.h"
#include "src/effects/command_buffer_utility.h"
#include "src/ui/core/components/blur.h"

class K4VUIBlurHelper : public AUIBlurHelper {
public:
    int32_t width = 128, height = 128; // a 0 in the template: 512 wide, in the shape of the screen
    int32_t blurTimes = 5;
    bool UseAllCamerasCapture = false; // from the last camera of the scene, when that has drawn everything
    bool UseOwnerCamera = false;       // with what the camera draws itself, else only what lies below it

    // Answers the still, as BlurTexture does; it may not be drawn yet. Without a camera nothing changes.
    tessel::RenderTexture* RefreshBlurTexture() override;
    tessel::RenderTexture* BlurTexture(int32_t w, int32_t h, int32_t b);
    void CleanRenderTexture() override; // it can be used again afterwards

    void OnCreate() override { m_FollowsScreen = width == 0 || height == 0; }
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnPause(bool paused) override;
    void OnDestroy() override { CleanRenderTexture(); }

private:
    tessel::CameraEvent ChooseCamera();
    void Capture(); // in this frame, or when this is shown
    void RecordCapture(int32_t steps);
    void releaseCacheTex();

    bool m_FollowsScreen = true;
    tessel::Ref<tessel::Material> m_BlurMat;
    CameraCommands m_CaptrueCmd{"Capture"};
    tessel::KeptTexture m_CaptureRT;
    tessel::Ref<tessel::Texture> cacheTex;
    tessel::Ref<tessel::Camera> m_CurentCapturingCamera; // serves again while there is no owner camera
    tessel::CameraEvent m_CurentCapturedEvent = tessel::CameraEvent::None;
    int m_CaptureFrameCount = 0;
    bool m_IsDue = false; // it was hidden before the camera could take it
};

void DescribeK4VUIBlurHelper();
