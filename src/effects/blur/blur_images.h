// Blurs that sit on a raw image.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/kept_texture.h"
#include "engine/ui/image.h"
#include "src/effects/command_buffer_utility.h"

// Blurs, live, what was drawn before its canvas. The raw image only marks the canvas, and is switched off.
class BlurBackgroudImage : public tessel::Component {
public:
    float blurIntensity = 1; // from sharp, 0, to blurred, 1; nothing is installed until it is above 0

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Install(tessel::Camera& camera);

    tessel::Ref<tessel::RawImage> m_RawImage;
    tessel::Ref<tessel::Material> m_BlurMat, m_LerpMat;
    CameraCommands m_CaptrueCmd{"Capture"};
    tessel::Vec2 m_Size{0}; // of the screen that it was recorded for
};

// While it is enabled, the raw image shows a blurred copy of its picture.
class BlurImage : public tessel::Component {
public:
    int32_t BlurTimes = 3;
    float BlurSpread = 1;
    int32_t DownSample = 1; // halves the size so many times

    void BlurTexture(); // again, with the settings as they are now

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    tessel::Ref<tessel::RawImage> m_RawImage; // none while it is disabled
    tessel::Wish m_Shown;
    int32_t m_LoadedId = 0; // of the picture in its material when it was blurred last
    tessel::KeptTexture m_BlurTexture;
    tessel::Ref<tessel::Material> m_BlurMat;
};

void DescribeBlurImages();
