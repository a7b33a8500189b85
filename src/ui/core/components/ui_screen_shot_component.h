// Once each time it is enabled, takes what has been drawn before a camera begins, and shows it on its object's raw
// image.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/command_buffer.h"

class UIScreenShotComponent : public tessel::Component {
public:
    tessel::Ref<tessel::Camera> CaptureCamera;

    void OnEnable() override;
    void OnDisable() override;

private:
    void Shot(tessel::Camera* c);
    void ShowOnImage(tessel::Texture* texture);
    tessel::Ref<tessel::RenderTexture> rt;
};

void DescribeUIScreenShotComponent();
