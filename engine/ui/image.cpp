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

void Image::OnPopulate(VertexList& vertices)
{
    const Vec2 part = m_FillMethod == FillMethod::Vertical ? Vec2(1, m_FillAmount) : Vec2(m_FillAmount, 1);
    const Rect all = GetLocalRect();
    if (m_FillAmount > 0)
        vertices.AddRect({all.x, all.y, all.width * part.x, all.height * part.y}, GetTint(), {0, 0, part.x, part.y});
}

void DescribeImages()
{
    Describe<FillMethod>("FillMethod")
        .Constant("Horizontal", FillMethod::Horizontal)
        .Constant("Vertical", FillMethod::Vertical);
    Describe<Image, Graphic>("Image")
        .Stored("Sprite", &Image::GetSprite, &Image::SetSprite)
        .Stored("FillAmount", &Image::GetFillAmount, &Image::SetFillAmount)
        .Stored("FillMethod", &Image::GetFillMethod, &Image::SetFillMethod)
        .Method("SetNativeSize", &Image::SetNativeSize);
    Describe<RawImage, Graphic>("RawImage")
        .Stored("Texture", &RawImage::GetTexture, &RawImage::SetTexture)
        .Stored("UvRect", &RawImage::GetUvRect, &RawImage::SetUvRect);
}

} // namespace tessel
