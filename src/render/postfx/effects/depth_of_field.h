// Blurs what lies before and behind the focus, as a thin lens does. CoC is the circle of confusion: the disc that a
// point becomes, here as a share of the image's height.
#pragma once
#include "src/render/postfx/post_processing_component.h"

class TaaComponent;

struct DepthOfFieldSettings {
    enum class KernelSize { Small, Medium, Large, VeryLarge };
    float focusDistance = 10;  // metres
    float aperture = 5.6f;     // f-number
    float focalLength = 50;    // millimetres
    bool useCameraFov = false; // the focal length is that which gives the camera's field of view
    KernelSize kernelSize = KernelSize::Medium;
};
class DepthOfFieldModel : public ModelWith<DepthOfFieldSettings> {};

class DepthOfFieldComponent : public PostProcessingComponent<DepthOfFieldModel> {
public:
    // With `taa` the circles are averaged over the frames as the image is, or edges would flicker.
    void Prepare(tessel::RenderTexture& source, tessel::Material& uber, const TaaComponent* taa);
    void ResetHistory() { m_CoCHistory.Drop(); }

    unsigned GetCameraFlags() const override { return tessel::DepthMode::Depth; }
    void OnDisable() override { ResetHistory(); }

private:
    float FocalLength() const; // metres
    tessel::RenderTexture* RenderCoC(tessel::RenderTexture& source, tessel::Material& material,
                                     const TaaComponent* taa);

    TextureHistory m_CoCHistory;
};

void DescribeDepthOfFieldModel();
