// Smooths edges, in one of two ways: by looking for them in the uber pass (FXAA), or by shifting the view a little in
// every frame and averaging the frames (temporal).
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct AntialiasingSettings {
    enum class Method { Fxaa, Taa };
    enum class FxaaPreset { ExtremePerformance, Performance, Default, Quality, ExtremeQuality };
    struct FxaaSettings {
        FxaaPreset preset = FxaaPreset::Default;
    };
    struct TaaSettings {
        float jitterSpread = 0.8f; // the side of the square that the shifts lie in, in pixels
        float sharpen = 0.25f;
        float stationaryBlending = 0.95f, motionBlending = 0.8f; // the share of the history, at rest and in motion
    };
    Method method = Method::Fxaa;
    FxaaSettings fxaaSettings;
    TaaSettings taaSettings;
};
class AntialiasingModel : public ModelWith<AntialiasingSettings> {};

class FxaaComponent : public PostProcessingComponentRenderTexture<AntialiasingModel> {
public:
    void Prepare(tessel::Material& uber) override;

private:
    bool HasWork() const override { return settings().method == AntialiasingSettings::Method::Fxaa; }
};

class TaaComponent : public PostProcessingComponent<AntialiasingModel> {
public:
    using MatrixFunc = tessel::Delegate<tessel::Matrix(tessel::Camera*, tessel::Vec2)>; // the shift in pixels

    void SetProjectionMatrix(const MatrixFunc& jitteredFunc);
    void RestoreProjection(); // if it was shifted
    void Render(tessel::RenderTexture& source, tessel::RenderTexture& destination);
    void ResetHistory() { m_History.Drop(); }

    tessel::Vec2 jitterVector() const { return m_Jitter; } // this frame's shift, as a share of the image
    float motionBlending() const;

    unsigned GetCameraFlags() const override { return tessel::DepthMode::Depth | tessel::DepthMode::MotionVectors; }
    void OnDisable() override;

private:
    bool HasWork() const override;
    std::optional<tessel::Matrix> CustomProjection(const MatrixFunc& jitteredFunc, tessel::Vec2 pixels);

    TextureHistory m_History;
    tessel::Ref<tessel::Camera> m_Shifted;
    std::optional<tessel::Matrix> m_Own; // of that camera, if a script has given it one
    tessel::Vec2 m_Jitter{0};
    int m_SampleIndex = 0;
    std::string m_LastError; // of the script's function
};

void DescribeAntialiasingModel();
