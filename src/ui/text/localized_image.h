// An image that loads its sprite by name when it is created: the resources give the one of the current language.
#pragma once
#include "engine/ui/image.h"
#include "src/resource/res_request.h"

class LocalizedImage : public tessel::Image {
public:
    void OnCreate() override;
    void OnDestroy() override;

    void ReplaceSprite(tessel::Sprite* sprite); // of a script: it stays, also in clones

    std::string spriteName;

private:
    static tessel::Routine LoadImage(tessel::Ref<LocalizedImage> self);

    ResRequestPtr request;
};

void DescribeLocalizedImage();
