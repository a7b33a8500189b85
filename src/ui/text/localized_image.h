// An image that loads its sprite by name when it is created: the resources give the one of the current language.
#pragma once
#include "engine/ui/image.h"
#include "src/resource/res_request.h"

class LocalizedImage : public tessel::Image {
public:
    void OnCreate() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnDestroy() override;

    void ReplaceSprite(tessel::Sprite* sprite); // of a script: it stays, also in clones
    const std::string& SpriteName() const { return spriteName; }
    void SetSpriteName(std::string name); // until the first show it replaces a sprite that was set

private:
    static tessel::Routine LoadImage(tessel::Ref<LocalizedImage> self);

    std::string spriteName;
    bool m_HasOwnSprite = false; // in place of the named one
    ResRequestPtr request;
};

void DescribeLocalizedImage();
