// Coloured fringes towards the edges of the image.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct ChromaticAberrationSettings {
    tessel::Ref<tessel::Texture> spectralTexture; // the fringe's colours from inside to outside; none: red, green, blue
    float intensity = 0.1f;
};
class ChromaticAberrationModel : public ModelWith<ChromaticAberrationSettings> {};

class ChromaticAberrationComponent : public PostProcessingComponentRenderTexture<ChromaticAberrationModel> {
public:
    void Prepare(tessel::Material& uber) override;
    void OnDisable() override;

private:
    bool HasWork() const override { return settings().intensity > 0; }
    tessel::Texture* Spectrum();

    tessel::Ref<tessel::Texture> m_SpectrumLut;
};

void DescribeChromaticAberrationModel();
