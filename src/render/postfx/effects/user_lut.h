// An artist's lookup table: a cube of colours whose slices lie side by side in a strip.
#pragma once
#include "src/render/postfx/post_processing_component.h"

struct UserLutSettings {
    tessel::Ref<tessel::Texture> lut;
    float contribution = 1;
};
class UserLutModel : public ModelWith<UserLutSettings> {};

class UserLutComponent : public PostProcessingComponentRenderTexture<UserLutModel> {
public:
    void Prepare(tessel::Material& uber) override;
    void OnGui() const;

private:
    bool HasWork() const override;
};

// For every such strip.
tessel::Vec3 LutParams(const tessel::Texture& strip); // the size of a texel, and the number of the last slice
void DrawLutOverlay(const PostProcessingContext& context, const tessel::Texture& strip);

void DescribeUserLutModel();
