// The grain of film: a small tile of noise, made anew in every frame and repeated over the image.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct GrainSettings {
    bool colored = true;
    float intensity = 0.5f;
    float size = 1;                     // of a grain, in pixels
    float luminanceContribution = 0.8f; // how far bright parts are spared
};
class GrainModel : public ModelWith<GrainSettings> {};

class GrainComponent : public PostProcessingComponentRenderTexture<GrainModel> {
public:
    void Prepare(tessel::Material& uber) override;
    void OnDisable() override { m_GrainLookupRT.Drop(); }

private:
    bool HasWork() const override;

    tessel::KeptTexture m_GrainLookupRT;
};

void DescribeGrainModel();
