// Scans over the stage: a line that the scene's own shaders draw, and an effect on the image of the scene camera.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"

struct HDRColor {
    static HDRColor white() { return {}; }
    tessel::Color color() const; // all four channels times one more than the intensity

    tessel::Color noramlColor = tessel::Color::White();
    float intensity = 0;
};

class SceneScanEfectComponent : public tessel::Component {
public:
    HDRColor StagePathColor;
    float StagePathFactor = 0;

    void OnCreate() override; // one to an object
    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override; // the two globals keep their values

private:
    tessel::Wish m_Line;
};

// Draws its camera's image through a material, at half the size.
class SceneScanImage : public tessel::Component, public tessel::IImageEffect {
public:
    void OnImage(tessel::RenderTexture* source, tessel::RenderTexture* destination) override;

    tessel::Ref<tessel::Material> mat;
};

// Puts a SceneScanImage on the camera that a SceneCameraActiver has made before, and feeds its material. Of several the
// newest is drawn.
class SceneScanEfectImageComponent : public tessel::Component {
public:
    tessel::Ref<tessel::Material> m_ScanMat;
    float _Intensity = 3, _NoiseSpeed = 0, _StarFlashSpeed = 0, _Alpha = 0, _Step = 1;
    HDRColor _SobelColor;
    tessel::Color _CenterColor = tessel::Color::White(), _OutsideColor = tessel::Color::White();

    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    tessel::Wish m_ScanImage;
};

void DescribeSceneScan();
