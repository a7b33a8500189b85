#include "engine/ui/image.h"

#include "engine/core/type.h"

namespace tessel {

void Image::SetNativeSize()
{
    UiTransform* rect = GetRect();
    if (!rect || !m_Sprite)
        return;
    rect->SetAnchorMax(rect->GetAnchorMin());
    rect->SetSizeDelta(m_Sprite->GetRect().Size());
}

Texture* Image::MainTexture() const
{
    return m_Sprite && m_Sprite->GetTexture() ? m_Sprite->GetTexture() : Texture::White();
}

void DescribeImages()
{
    Describe<Image, Graphic>("Image")
        .Stored("Sprite", &Image::GetSprite, &Image::SetSprite)
        .Method("SetNativeSize", &Image::SetNativeSize);
    Describe<RawImage, Graphic>("RawImage")
        .Stored("Texture", &RawImage::GetTexture, &RawImage::SetTexture)
        .Stored("UvRect", &RawImage::GetUvRect, &RawImage::SetUvRect);
}

} // namespace tessel
