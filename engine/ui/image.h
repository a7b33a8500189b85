// Pictures on a canvas.
#pragma once
#include "engine/assets/sprite.h"
#include "engine/ui/graphic.h"

namespace tessel {

class Image : public Graphic {
    REFERENCE(Sprite, Sprite) // none: a plain rectangle
};

class RawImage : public Graphic {
    REFERENCE(Texture, Texture)
};

void DescribeImages();

} // namespace tessel
