// Darkens or tints the edges of the image.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct VignetteSettings {
    enum class Mode { Classic, Masked };
    Mode mode = Mode::Classic;
    tessel::Color color = tessel::Color::Black();
    tessel::Vec2 center{0.5f};
    float intensity = 0.4f, smoothness = 0.25f;
    float roundness = 1;               // 0: nearly a rectangle
    tessel::Ref<tessel::Texture> mask; // white where the image stays as it is
    float opacity = 1;                 // of the mask
    bool rounded = false;              // a circle, whatever the shape of the screen
};
class VignetteModel : public ModelWith<VignetteSettings> {};

class VignetteComponent : public PostProcessingComponentRenderTexture<VignetteModel> {
public:
    void Prepare(tessel::Material& uber) override;
};

void DescribeVignetteModel();
