// Shows the main texture of a material, by its name, cut to a circle on a raw image.
#pragma once
#include "engine/ui/image.h"
#include "src/ui/core/components/named_picture.h"

class UICircleMaskLoader : public tessel::Component {
public:
    std::string MainTexture;                   // the material's name without ".mat"
    tessel::Ref<tessel::RawImage> targetImage; // none: the one on the same object
    float softFactor = 0.9f;
    bool AutoLoad = false;

    void Load(std::string mainTex);
    void LoadImage(std::string name); // unless it is shown already
    void InitImage() { LoadImage(MainTexture); }
    void DestoryLastImage();

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override { DestoryLastImage(); }

private:
    bool LoadAB(const std::string& main);
    void Release();

    NamedPicture m_Picture, m_Circle;
    tessel::Ref<tessel::Material> m_Made;
    std::string showMainTexture;
    std::string m_ShownBySource; // of a clone: it loads the same for itself
};

void DescribeCircleMaskLoader();
