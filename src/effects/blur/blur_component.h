// Blurs a camera's image in every frame, at half the screen's size, at a chosen point of its pass.
#pragma once
#include "engine/render/material.h"
#include "src/effects/command_buffer_utility.h"

class BlurComponent : public tessel::Component {
public:
    tessel::Ref<tessel::Camera> blurCamera;
    tessel::CameraEvent cameraEvent = tessel::CameraEvent::BeforeForwardAlpha;
    int32_t blurTimes = 3;
    float blurIntensity = 1;                     // each step is so much stronger; not above 0: no blur
    tessel::Ref<tessel::Material> m_MaskBlitMat; // gets the sharp image and reads "_BlurTex"; none: all is blurred
    tessel::Vec4 m_MaskST{1, 1, 0, 0};
    tessel::Color m_BlurColor = tessel::Color::White();

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override { m_Cmd.Detach(); }
    void OnDestroy() override;

private:
    void Record();

    tessel::Ref<tessel::Material> m_BlurMat;
    CameraCommands m_Cmd;
};

void DescribeBlurComponent();
