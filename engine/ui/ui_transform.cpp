/*
 * Works out place and size of a rectangle from its anchors, pivot and size delta and from its
 * parent. Derived values are not kept in this class, so each question is answered from the stored
 * ones. The stored position counts from the anchor point, and AnchorIn converts between that and
 * the parent's pivot for the getter, the setter and PlaceIn. Where Canvas::RootAt finds a canvas
 * on the object, that canvas decides placement, size and rotation instead.
 */
#include "engine/ui/ui_transform.h"

#include "engine/core/type.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"

#include <stdexcept>

namespace tessel {

Rect RectOf(const Placement& place)
{
    // The pivot is the origin: a size of 100 by 40 with the pivot (0.5, 0) reaches from -50 to 50
    // and from 0 to 40.
    const Vec2 from = -place.m_Pivot * place.m_Size;
    return {from.x, from.y, place.m_Size.x, place.m_Size.y};
}

std::array<Vec3, 4> CornersOf(const Placement& place)
{
    const Rect rect = RectOf(place);
    return {place.At({rect.x, rect.y, 0}), place.At({rect.x, rect.YMax(), 0}), place.At({rect.XMax(), rect.YMax(), 0}),
            place.At({rect.XMax(), rect.y, 0})};
}

Vec2 UiTransform::AnchorIn(const Placement& parent) const
{
    // With both anchors at 1, a parent 200 wide and its pivot at 0.5, the point lies (1 - 0.5) *
    // 200 = 100 to the right of that pivot.
    return (m_AnchorMin + (m_AnchorMax - m_AnchorMin) * m_Pivot - parent.m_Pivot) * parent.m_Size;
}

Vec3 UiTransform::GetLocalPosition() const
{
    return m_Parent ? m_LocalPosition + Vec3(AnchorIn(m_Parent->Place()), 0) : m_LocalPosition;
}

void UiTransform::SetLocalPosition(Vec3 position)
{
    // The inverse of GetLocalPosition; both must use the same anchor, or reading and writing back
    // would shift the rectangle.
    m_LocalPosition = m_Parent ? position - Vec3(AnchorIn(m_Parent->Place()), 0) : position;
}

bool UiTransform::IgnoresParents() const
{
    return Canvas::RootAt(*GetOwner());
}

Quat UiTransform::GetRotation() const
{
    const Canvas* canvas = Canvas::RootAt(*GetOwner());
    return canvas ? canvas->GetRootRotation() : Transform::GetRotation();
}

Placement UiTransform::PlaceIn(const Placement& parent) const
{
    if (const Canvas* canvas = Canvas::RootAt(*GetOwner()))
        return canvas->PlaceRoot();
    Placement own;
    // A parent 200 wide, anchors 0 and 1 and a delta of -20 give 180. The own scale is not part of
    // the size; it goes into the axes below.
    own.m_Size = parent.m_Size * (m_AnchorMax - m_AnchorMin) + m_SizeDelta;
    own.m_Pivot = m_Pivot;
    // The offset passes through the parent's At, so it follows the parent's axes as well as its
    // origin.
    own.m_Origin = parent.At(m_LocalPosition + Vec3(AnchorIn(parent), 0));
    own.SetAxes(parent, m_LocalRotation, m_LocalScale);
    return own;
}

Vec2 UiTransform::GetSizeInParent() const
{
    const Vec2 stretch = m_AnchorMax - m_AnchorMin;
    // Without stretch the parent's size would be multiplied by zero, so the climb ends here.
    return stretch == Vec2(0) || !m_Parent ? m_SizeDelta : m_Parent->GetSize() * stretch + m_SizeDelta;
}

Vec2 UiTransform::GetSize() const
{
    const Canvas* canvas = Canvas::RootAt(*GetOwner());
    return canvas ? canvas->GetRootSize() : GetSizeInParent();
}

Rect UiTransform::GetLocalRect() const
{
    const Canvas* canvas = Canvas::RootAt(*GetOwner());
    return RectOf(canvas ? Placement{.m_Size = canvas->GetRootSize()}
                         : Placement{.m_Size = GetSizeInParent(), .m_Pivot = m_Pivot});
}

std::array<Vec3, 4> UiTransform::GetWorldCorners() const
{
    return CornersOf(Place());
}

std::array<Vec3, 4> UiTransform::GetLocalCorners() const
{
    return CornersOf({.m_Size = GetSize(), .m_Pivot = m_Pivot});
}

void UiTransform::SetSize(int axis, float size)
{
    if (axis != 0 && axis != 1)
        throw std::out_of_range("SetSize: a rectangle has the axes 0 and 1, not " + std::to_string(axis));
    // What the anchors already give is taken off: in a parent 200 wide, anchors 0.25 and 0.75 give
    // 100, so a size of 150 needs a delta of 50. The pivot stays where it is and the rectangle
    // grows around it.
    const float stretched = m_Parent ? m_Parent->GetSize()[axis] * (m_AnchorMax - m_AnchorMin)[axis] : 0;
    m_SizeDelta[axis] = size - stretched;
}

void UiTransform::OnEnable() // one that replaced another transform finds the graphic there
{
    auto* graphic = GetOwner()->Get<Graphic>();
    m_Graphic = graphic && graphic->IsRunning() ? graphic : nullptr;
}

static std::vector<Vec3> AsList(const std::array<Vec3, 4>& corners)
{
    return {corners.begin(), corners.end()};
}

void DescribeUiTransform()
{
    Describe<UiTransform, Transform>("UiTransform")
        .Stored("AnchorMin", &UiTransform::GetAnchorMin, &UiTransform::SetAnchorMin)
        .Stored("AnchorMax", &UiTransform::GetAnchorMax, &UiTransform::SetAnchorMax)
        .Stored("Pivot", &UiTransform::GetPivot, &UiTransform::SetPivot)
        .Stored("SizeDelta", &UiTransform::GetSizeDelta, &UiTransform::SetSizeDelta)
        .Stored("AnchoredPosition", &UiTransform::GetAnchoredPosition, &UiTransform::SetAnchoredPosition)
        .Property("LocalRect", &UiTransform::GetLocalRect)
        .Method(
            "GetLocalCorners", +[](UiTransform& self) { return AsList(self.GetLocalCorners()); })
        .Method(
            "GetWorldCorners", +[](UiTransform& self) { return AsList(self.GetWorldCorners()); })
        .Method("SetSize", &UiTransform::SetSize);
}

} // namespace tessel
