// Lets bright parts glow: they are shrunk step by step, and the steps added up again.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct BloomSettings {
    struct Bloom {
        float intensity = 0.5f;
        float threshold = 1;   // a brightness as it is seen, in gamma space
        float softKnee = 0.5f; // the share of the threshold, to both sides of it, over which the glow sets in
        float radius = 4;      // one more doubles the reach, whatever the size of the screen
        bool antiFlicker = false;
    };
    struct LensDirt {
        tessel::Ref<tessel::Texture> texture;
        float intensity = 2;
    };
    Bloom bloom;
    LensDirt lensDirt;
};
class BloomModel : public ModelWith<BloomSettings> {};

class BloomComponent : public PostProcessingComponent<BloomModel> {
public:
    void Prepare(tessel::RenderTexture& source, tessel::Material& uber, tessel::Texture* autoExposure);

private:
    bool HasWork() const override { return settings().bloom.intensity > 0; }
    void SetPrefilter(tessel::Material& material) const;
    tessel::RenderTexture* Blur(tessel::RenderTexture& source, tessel::Material& material, int levels) const;
};

void DescribeBloomModel();
