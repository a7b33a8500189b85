// What the UI asks of the blur effects. They lie above this folder and derive from these.
#pragma once
#include "engine/assets/texture.h"
#include "engine/device/screen.h"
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
    std::string scopeTextureName; // the material, without ".mat", whose picture lies over the blur
    int32_t iterations = 4;
    int32_t downSample = 5; // divides the size at which it works
    float blurSpread = 1;   // each step is so much stronger than the one before
    float alpha = 1;        // of the scope's picture

    int32_t SafeAreaWidth() const { return m_SafeAreaWidth; }
    void SetSafeAreaWidth(int32_t width) { m_SafeAreaWidth = width < 1 ? tessel::Screen::GetWidth() : width; }

private:
    int32_t m_SafeAreaWidth = tessel::Screen::GetWidth();
};
