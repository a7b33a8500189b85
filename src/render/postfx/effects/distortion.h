// Bends the image by objects that paint offsets instead of colours. A hidden camera draws them into a small texture.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct DistortionSettings {
    tessel::Vec2 intensity{0.1f};
    int sourceLayer = 0; // bit n: objects of layer n
    glm::ivec2 textureResolution{512};
    tessel::RenderTextureFormat textureFormat = tessel::RenderTextureFormat::R8;
    tessel::Ref<tessel::Texture> distortionTex; // stored only
};
class DistortionModel : public ModelWith<DistortionSettings> {
public:
    enum class Mode { Layer };
};

class DistortionComponent : public PostProcessingComponentRenderTexture<DistortionModel> {
public:
    static constexpr tessel::Color ClearColor{0.498f, 0.498f, 0.498f, 1}; // no offset

    void PrepareDistorion(); // before the camera culls
    void Prepare(tessel::Material& uber) override;

    bool active() const override { return model->enabled(); } // also under a debug view
    void OnDisable() override;

private:
    tessel::Camera& DistortionCamera();
    void GetDistortionTexture();

    tessel::Ref<tessel::Camera> distortionCamera; // never enabled: it renders on request
    tessel::KeptTexture distortionTex;
};

void DescribeDistortionModel();
