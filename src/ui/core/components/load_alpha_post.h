// Cuts a mask image to the opaque parts of the raw image on the same object, and lays it over it.
#pragma once
#include "engine/ui/image.h"

class LoadAlphaPost : public tessel::Component {
public:
    tessel::Ref<tessel::Image> postMask;
    tessel::Vec2 offset{0}; // of the mask from the raw image

    void SetData();
};

void DescribeLoadAlphaPost();
