#include "engine/ui/image.h"

#include "engine/core/type.h"

namespace tessel {

void DescribeImages()
{
    Describe<Image, Graphic>("Image").Stored("Sprite", &Image::GetSprite, &Image::SetSprite);
    Describe<RawImage, Graphic>("RawImage").Stored("Texture", &RawImage::GetTexture, &RawImage::SetTexture);
}

} // namespace tessel
