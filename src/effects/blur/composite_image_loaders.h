// Give a raw image a look that a UI shader composes of pictures, which are named as NamedPicture names them. Each load
// makes a new material; one that fails is an error line and leaves the image as it was.
#pragma once
#include "engine/ui/image.h"
#include "src/ui/core/components/named_picture.h"

class ACompositeImageLoader : public tessel::Component {
public:
    std::string MainTexture;
    bool AutoLoad = false;                     // the stored names, when the component is created
    tessel::Ref<tessel::RawImage> targetImage; // none: the one on this object

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override; // it holds its own pictures

protected:
    virtual void LoadStored() = 0;
    tessel::RawImage* FindTarget();
    bool NeedTarget();                               // false with an error line
    tessel::Material& Dress(const char* shaderName); // the target's new material

    NamedPicture m_Main;

private:
    bool m_LoadsAnew = false; // it is a clone that shows the pictures of its source
};

class BlurColorLightLoader : public ACompositeImageLoader {
public:
    void Load(std::string _mainTex);

private:
    void LoadStored() override { Load(MainTexture); }
};

// Loaders with a second picture. They can dress another raw image as the shadow of the target.
class ALayeredImageLoader : public ACompositeImageLoader {
public:
    tessel::Ref<tessel::RawImage> shadowImage;
    tessel::Vec2 shadowOffset{0};

protected:
    bool LoadBoth(const std::string& second); // false with a line for each that is missing
    void DressShadow();

    NamedPicture m_Second;
};

class AMultiplyImageLoader : public ALayeredImageLoader {
public:
    std::string OverlayTexture;

    void DestoryLastImage(); // lets go of the pictures; the material stays on the image
    void OnDestroy() override { DestoryLastImage(); }

protected:
    tessel::Material& DressMultiplied(const char* shaderName); // with the shadow

    NamedPicture m_Blur;
};

class MultiplyImageLoader : public AMultiplyImageLoader {
public:
    void Load(std::string _mainTex, std::string _overlayTex);
    void Load(std::string _name); // the name loaded last does nothing, even after DestoryLastImage
    void SetAsNormal();           // takes the overlay away

    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;

private:
    void LoadStored() override { Load(MainTexture, OverlayTexture); }

    bool m_IsNormal = false; // its clones are, too
    std::string showMainTexture;
};

class BlurMultiplyImageLoader : public AMultiplyImageLoader {
public:
    std::string BlurTexture;

    void Load(std::string _name); // the name that is shown does nothing

private:
    void LoadStored() override;
};

enum class CGShowType { Normal, PureColor };

class OutlineBlurLoader : public ALayeredImageLoader {
public:
    std::string BlurTexture, PureColorTexture;
    CGShowType cgShowType = CGShowType::Normal; // with PureColor that picture stands in for the main one

    void Load(std::string _mainTex, std::string _blurlayTex);
    void Load(std::string _name);

private:
    void LoadStored() override { Load(MainTexture, BlurTexture); }

    NamedPicture m_PureColor;
};

void DescribeCompositeImageLoaders();
