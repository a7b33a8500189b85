// Shows a picture by its name, blurred by the shader, on the raw image of its object. The picture before it stays until
// the new one has arrived.
#pragma once
#include "src/ui/core/components/raw_image_loader.h"

class UIExtMissionBlurLoader : public ARawImageLoader {
public:
    UIExtMissionBlurLoader() : ARawImageLoader("UIExtMissionBlurLoader") {}

    float blurSize = 3;

    void SetColor(tessel::Color color);
    tessel::Color ShownColor() const { return m_showColor; }
    void Refresh();    // takes over a colour that somebody gave the raw image itself
    void InitEditor(); // from now on as soon as that happens
    void UnInitEditor();

    void OnFrame() override { Refresh(); }
    void OnDestroy() override;

private:
    void Load(std::string name) override;
    void Apply(tessel::Material* material, bool isOwned) override;

    tessel::Color m_showColor = tessel::Color::White();
};

void DescribeUIExtMissionBlurLoader();
