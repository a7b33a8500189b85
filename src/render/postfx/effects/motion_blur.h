// Smears what moves: along its motion vectors, as an open shutter would, and by letting earlier frames shine through.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct MotionBlurSettings {
    float shutterAngle = 180; // 360: open for the whole frame
    int sampleCount = 8;
    float frameBlending = 0; // 0…1
};
class MotionBlurModel : public ModelWith<MotionBlurSettings> {};

class MotionBlurComponent : public PostProcessingComponentCommandBuffer<MotionBlurModel> {
public:
    void ResetHistory();

    unsigned GetCameraFlags() const override { return tessel::DepthMode::Depth | tessel::DepthMode::MotionVectors; }
    tessel::CameraEvent GetCameraEvent() const override { return tessel::CameraEvent::BeforeImageEffects; }
    const char* GetName() const override { return "Motion Blur"; }
    void PopulateCommandBuffer(tessel::CommandBuffer& cb) override;
    void OnDisable() override { ResetHistory(); }

private:
    struct Frame {
        tessel::KeptTexture m_Luma;   // the whole colour on a device without textures of one channel
        tessel::KeptTexture m_Chroma; // blue and red differences, in every other pixel each
        double m_Time = 0;
    };

    bool HasWork() const override;
    bool Reconstructs() const;
    void RecordReconstruction(tessel::CommandBuffer& cb, tessel::Material* material, const tessel::RenderTarget& to);
    void RecordBlending(tessel::CommandBuffer& cb, tessel::Material* material);

    std::array<Frame, 4> m_History; // the newest first
};

void DescribeMotionBlurModel();
