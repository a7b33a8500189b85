// What the UI asks of the blur effects. They lie above this folder and derive from these.
#pragma once
#include "engine/assets/texture.h"
#include "engine/render/camera.h"

#include <string>

// Shows what a camera sees, blurred, on the raw image of its own object. Its template names the class
// "K4VUIBlurHelper".
class AUIBlurHelper : public tessel::Component {
    REFERENCE(tessel::Camera, OwnerCamera)
public:
    virtual tessel::Texture* RefreshBlurTexture() = 0; // taken once, now
    virtual void CleanRenderTexture() = 0;
};

// Blurs all that a camera shows. Scripts and templates name the class "CameraBlur".
class ACameraBlur : public tessel::Component {
public:
    std::string scopeTextureName;
    int32_t iterations = 0, downSample = 0;
    float blurSpread = 0, alpha = 0;

    int32_t SafeAreaWidth() const { return m_SafeAreaWidth; }
    void SetSafeAreaWidth(int32_t width); // below 1: the screen's

private:
    int32_t m_SafeAreaWidth = 0;
};

// Until the effects are there.
ACameraBlur* AddCameraBlurStandIn(tessel::SceneObject& camera);
void DescribeBlurStandIns();
