// Darkens creases and corners, as far as depth and normals on the screen show them.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct AmbientOcclusionSettings {
    enum class SampleCount { Lowest = 3, Low = 6, Medium = 10, High = 16 };
    float intensity = 1;
    float radius = 0.25f; // in the world's units
    SampleCount sampleCount = SampleCount::Medium;
    bool downsampling = true;               // estimated at half the size
    bool forceForwardCompatibility = false; // leaves a G-buffer unread
    bool ambientOnly = false;               // with a G-buffer: direct light is not darkened
    bool highPrecision = false;             // without one: reads the full depth texture and works the normals out
};
class AmbientOcclusionModel : public ModelWith<AmbientOcclusionSettings> {};

class AmbientOcclusionComponent : public PostProcessingComponentCommandBuffer<AmbientOcclusionModel> {
public:
    unsigned GetCameraFlags() const override;
    tessel::CameraEvent GetCameraEvent() const override;
    const char* GetName() const override { return "Ambient Occlusion"; }
    void PopulateCommandBuffer(tessel::CommandBuffer& cb) override;

private:
    enum class OcclusionSource { DepthTexture, DepthNormalsTexture, GBuffer }; // also the passes that read them

    bool HasWork() const override { return settings().intensity > 0; }
    OcclusionSource occlusionSource() const;
    bool IsAmbientOnly() const { return settings().ambientOnly && context->isGBufferAvailable(); }
    void RecordComposition(tessel::CommandBuffer& cb, tessel::Material* material, tessel::Material* copy);
};

void DescribeAmbientOcclusionModel();
