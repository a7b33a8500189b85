/*
 * Turns an image's fill settings into quads over its local rectangle and picks the texture for
 * them. Straight fills and full radial ones become one quad; a partial radial fill becomes a fan
 * around a hub. Positions and texture coordinates come from the same fractions of the rectangle,
 * so a partial fill crops the picture and does not squeeze it.
 */
#include "engine/ui/image.h"

#include "engine/core/type.h"
#include "engine/scene/component_faults.h"

#include <algorithm>
#include <cmath>

namespace tessel {

namespace {

// Angles count quarters, clockwise from straight down, as the origins are numbered.
struct Sweep {
    Vec2 m_Hub;    // -1 to 1 over the rectangle
    float m_First; // where it begins when it runs clockwise
    float m_Quarters;
};

// 0 gives (0, -1), 1 gives (-1, 0) and 0.5 the corner (-1, -1). The divisor cannot be zero, as
// sine and cosine do not vanish together.
Vec2 WayOf(float quarters) // from the centre to the border of the square from -1 to 1
{
    const float angle = glm::radians(90 * quarters);
    const Vec2 way(-std::sin(angle), -std::cos(angle));
    return way / std::max(std::abs(way.x), std::abs(way.y));
}

// An empty reference that still carries an id once pointed at something; one with id 0 is not
// reported.
template <class T>
void TellIfEnded(const Graphic& image, const Ref<T>& picture, const std::string& kind)
{
    if (!picture && picture.Id() != 0)
        WarnOfFault(image, "its " + kind + " has ended: keep the handle of what you load while it shows");
}

} // namespace

void Image::SetNativeSize()
{
    UiTransform* rect = GetRect();
    if (!rect || !m_Sprite)
        return;
    // With both anchors in one point the size delta is the size itself; between spread anchors it
    // would be added to their span.
    rect->SetAnchorMax(rect->GetAnchorMin());
    rect->SetSizeDelta(m_Sprite->GetRect().Size());
}

Texture* Image::MainTexture() const
{
    TellIfEnded(*this, m_Sprite, "sprite");
    return m_Sprite && m_Sprite->GetTexture() ? m_Sprite->GetTexture() : Texture::White();
}

Texture* RawImage::MainTexture() const
{
    TellIfEnded(*this, m_Texture, "texture");
    Texture* texture = m_Texture || !m_Material ? m_Texture.Get() : m_Material->GetMainTexture();
    return texture ? texture : Texture::White();
}

void Image::OnPopulate(VertexList& vertices)
{
    // Relies on the radial methods standing last in the enum. A radial fill of 0 goes this way too
    // and adds no quad.
    if (m_FillMethod >= FillMethod::Radial && m_FillAmount < 1)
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
    const float origin = float(m_FillOrigin);
    // For the origin Bottom, HalfRadial turns about (0, -1) from left over top to right, and
    // CornerRadial about (-1, -1) from up to right.
    Sweep sweep{Vec2(0), origin, 4};
    if (m_FillMethod == FillMethod::HalfRadial)
        sweep = {WayOf(origin), origin + 1, 2};
    else if (m_FillMethod == FillMethod::CornerRadial)
        sweep = {WayOf(origin + 0.5f), origin + 2, 1};

    // From -1..1 to 0..1. A hub on the border reaches across the whole rectangle on that axis: (0,
    // -1) gives hub (0.5, 0) and reach (0.5, 1).
    const Vec2 hub = (1.0f + sweep.m_Hub) / 2.0f, reach = (1.0f + glm::abs(sweep.m_Hub)) / 2.0f;
    const float swept = sweep.m_Quarters * m_FillAmount;
    const auto onBorder = [&](float quarters) {
        const float turn = std::min(quarters, swept);
        // Anticlockwise, the turn is taken back from the sweep's far end.
        return at(hub + reach * WayOf(sweep.m_First + (m_FillClockwise ? turn : sweep.m_Quarters - turn)));
    };
    // A fill of 3/8 over four quarters sweeps 1.5: the second quad asks for 1, 1.5 and 2, and the
    // last is cut to 1.5. The middle point is needed because at a full half quarter it lands on a
    // corner of the rectangle, which a straight edge would cut off.
    for (float quarter = 0; quarter < swept; ++quarter)
        vertices.AddQuad({at(hub), onBorder(quarter), onBorder(quarter + 0.5f), onBorder(quarter + 1)});
}

void DescribeImages()
{
    Describe<FillMethod>("FillMethod")
        .Constant("Horizontal", FillMethod::Horizontal)
        .Constant("Vertical", FillMethod::Vertical)
        .Constant("Radial", FillMethod::Radial)
        .Constant("HalfRadial", FillMethod::HalfRadial)
        .Constant("CornerRadial", FillMethod::CornerRadial);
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
