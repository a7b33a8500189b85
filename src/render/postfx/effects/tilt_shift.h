// Blurs the finished image outside a sharp band or circle, so that the world looks like a toy.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct TiltShiftModelSettings {
    enum class Mode { TiltShiftMode, IrisMode }; // a band, a circle
    enum class TiltShiftQuality { Preview, Normal, High };
    struct TiltShiftSettings {
        Mode mode = Mode::IrisMode;
        TiltShiftQuality quality = TiltShiftQuality::Normal;
        tessel::Vec2 center{0.5f};
        float intensity = 0.5f;
        float interOffset = 0.3f; // the size of the sharp area
    };
    TiltShiftSettings tiltShift;
};
class TiltShiftModel : public ModelWith<TiltShiftModelSettings> {};

class TiltShiftComponent : public PostProcessingComponent<TiltShiftModel> {
public:
    void Prepare(tessel::RenderTexture* source, tessel::RenderTexture* dest);
};

void DescribeTiltShiftModel();
