// Shows what the camera knows beside its colours in place of the image. The other modes are drawn by the effects that
// they are about.
#pragma once
#include "src/render/postfx/post_processing_component.h"

enum class DebugViewMode {
    None,
    Depth,
    Normals,
    MotionVectors,
    AmbientOcclusion,
    EyeAdaptation,
    FocusPlane,
    PreGradingLog,
    LogLut,
    UserLut
};

struct DebugViewsSettings {
    struct Depth {
        float scale = 1; // the share of the far plane's distance that is shown as white
    };
    struct MotionVectors {
        float sourceOpacity = 1;
        float motionImageOpacity = 0, motionImageAmplitude = 10; // motion as colours
        float motionVectorsOpacity = 1;                          // motion as arrows
        int motionVectorsResolution = 20;                        // rows of them
        float motionVectorsAmplitude = 50;
    };
    DebugViewMode mode = DebugViewMode::None;
    Depth depth;
    MotionVectors motionVectors;
};
class BuiltinDebugViewsModel : public ModelWith<DebugViewsSettings> {};

class BuiltinDebugViewsComponent : public PostProcessingComponentCommandBuffer<BuiltinDebugViewsModel> {
public:
    bool willInterrupt() const; // the mode is one that replaces the image, whoever draws it

    unsigned GetCameraFlags() const override;
    tessel::CameraEvent GetCameraEvent() const override;
    const char* GetName() const override { return "Builtin Debug Views"; }
    void PopulateCommandBuffer(tessel::CommandBuffer& cb) override;
    void OnDisable() override;

private:
    bool HasWork() const override { return GetCameraFlags() != tessel::DepthMode::None; }
    void RecordMotionVectors(tessel::CommandBuffer& cb, tessel::Material* material);
    tessel::Mesh* Arrows(glm::ivec2 grid);

    tessel::Ref<tessel::Mesh> m_Arrows;
    glm::ivec2 m_Grid{0};
};

void DescribeBuiltinDebugViewsModel();
