// Stands on a second camera, and draws its image through a material whose brightness a script animates: at a rate, or
// by telling the progress. Disabled, it hides that camera, and the main one draws the same layers as at Initialize.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"

class FocusCameraEffect : public tessel::Component, public tessel::IImageEffect {
public:
    ~FocusCameraEffect() override { std::erase(s_Begun, this); }

    // Its operations throw for no camera, and for a number that is not finite.
    void Initialize(tessel::Camera* mainCamera);
    void SetTargetBrightness(float target, float duration); // 0: at once
    void SetTargetBrightness(float target);                 // the rate stays
    void SetProgress(float progress);                       // from where it was when the target was set; 1 disables it
    // Moves these layers from the main camera to this one. Nothing before Initialize.
    void EnableFocusEffect(int cullingMask, float targetBrightness);

    tessel::Ref<tessel::Material> mBackgroundMaterial;

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnImage(tessel::RenderTexture* source, tessel::RenderTexture* destination) override;
    void OnDisable() override;

private:
    void WriteBrightness();

    float mCurBrightness = 1, mTargetBrightness = 0, mOrignalBrightness = 0;
    float mBrightnessOffset = 0; // a second
    tessel::Ref<tessel::Camera> mMainCamera, mFocusCamera;
    tessel::Wish mMainCameraLayers; // without those that we draw
    int mMainCameraCullingMask = 0; // at Initialize, without the wishes of others
    bool m_IsToDim = false;         // a script has said so since Initialize
    int mDarkFactorID = -1;
    inline static std::vector<FocusCameraEffect*> s_Begun; // from Initialize until disabled, in that order
};

void DescribeFocusCameraEffect();
