#include "engine/ui/image.h"

#include "engine/core/type.h"

#include <algorithm>
#include <cmath>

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
    if (m_FillMethod == FillMethod::Radial && m_FillAmount < 1)
        AddRadialFill(vertices);
    else if (m_FillAmount > 0)
        AddStraightFill(vertices);
}

void Image::AddStraightFill(VertexList& vertices) const
{
    const float rest = 1 - m_FillAmount;
    const Rect part = m_FillMethod == FillMethod::Vertical
                          ? Rect{0, m_FillOrigin == FillOrigin::Top ? rest : 0, 1, m_FillAmount}
                          : Rect{m_FillOrigin == FillOrigin::Right ? rest : 0, 0, m_FillAmount, 1};
    const Rect all = GetLocalRect();
    vertices.AddRect(
        {all.x + all.width * part.x, all.y + all.height * part.y, all.width * part.width, all.height * part.height},
        GetTint(), part);
}

void Image::AddRadialFill(VertexList& vertices) const
{
    const Rect all = GetLocalRect();
    const auto at = [&](Vec2 uv) {
        Vertex vertex{Vec3(Vec2(all.x, all.y) + uv * all.Size(), 0), GetTint()};
        vertex.m_Uv[0] = uv;
        return vertex;
    };
    const float swept = 4 * m_FillAmount; // in quarters, as the origins are numbered
    const auto onBorder = [&](float quarters) {
        const float angle =
            glm::radians(90 * (float(m_FillOrigin) + (m_FillClockwise ? 1 : -1) * std::min(quarters, swept)));
        const Vec2 way(-std::sin(angle), -std::cos(angle));
        return at(Vec2(0.5f) + way / (2 * std::max(std::abs(way.x), std::abs(way.y))));
    };
    for (float quarter = 0; quarter < swept; ++quarter)
        vertices.AddQuad({at(Vec2(0.5f)), onBorder(quarter), onBorder(quarter + 0.5f), onBorder(quarter + 1)});
}

void DescribeImages()
{
    Describe<FillMethod>("FillMethod")
        .Constant("Horizontal", FillMethod::Horizontal)
        .Constant("Vertical", FillMethod::Vertical)
        .Constant("Radial", FillMethod::Radial);
    Describe<FillOrigin>("FillOrigin")
        .Constant("Bottom", FillOrigin::Bottom)
        .Constant("Left", FillOrigin::Left)
        .Constant("Top", FillOrigin::Top)
        .Constant("Right", FillOrigin::Right);
    Describe<Image, Graphic>("Image")
        .Stored("Sprite", &Image::GetSprite, &Image::SetSprite)
        .Stored("FillAmount", &Image::GetFillAmount, &Image::SetFillAmount)
        .Stored("FillMethod", &Image::GetFillMethod, &Image::SetFillMethod)
        .Stored("FillOrigin", &Image::GetFillOrigin, &Image::SetFillOrigin)
        .Stored("FillClockwise", &Image::GetFillClockwise, &Image::SetFillClockwise)
        .Method("SetNativeSize", &Image::SetNativeSize);
    Describe<RawImage, Graphic>("RawImage")
        .Stored("Texture", &RawImage::GetTexture, &RawImage::SetTexture)
        .Stored("UvRect", &RawImage::GetUvRect, &RawImage::SetUvRect);
}

} // namespace tessel
