// Pictures on a canvas.
#pragma once
#include "engine/assets/texture.h"
#include "engine/ui/graphic.h"

namespace tessel {

class Image : public Graphic {};

class RawImage : public Graphic {
    REFERENCE(Texture, Texture)
};

void DescribeImages();

} // namespace tessel
