// Place and size of a rectangle, measured against its parent's. Right at once after any write.
//
// Size = parent's size * (AnchorMax - AnchorMin) + SizeDelta. AnchoredPosition leads from the point of the parent's
// rectangle at lerp(AnchorMin, AnchorMax, Pivot) to the own pivot. Writing one stored value leaves the others.
#pragma once
#include "engine/core/property.h"
#include "engine/scene/transform.h"

#include <array>

namespace tessel {

class Graphic;

class UiTransform : public Transform {
    PROPERTY(Vec2, AnchorMin, 0.5f)
    PROPERTY(Vec2, AnchorMax, 0.5f)
    PROPERTY(Vec2, Pivot, 0.5f)
    PROPERTY(Vec2, SizeDelta, 100)

public:
    Vec2 GetAnchoredPosition() const { return Vec2(m_LocalPosition); }
    void SetAnchoredPosition(Vec2 position) { m_LocalPosition = Vec3(position, m_LocalPosition.z); }
    Vec3 GetLocalPosition() const override; // from the parent's pivot to the own one
    void SetLocalPosition(Vec3 position) override;
    Quat GetRotation() const override;
    Placement PlaceIn(const Placement& parent) const override;
    Vec2 GetSize() const override; // asks the parents only as far as rectangles are stretched

    Vec2 AnchorIn(const Placement& parent) const; // where AnchoredPosition begins, from the parent's pivot

    Rect GetLocalRect() const;          // around the pivot
    void SetSize(int axis, float size); // through SizeDelta, whatever the anchors; 0 is the width, 1 the height
    std::array<Vec3, 4> GetWorldCorners() const; // bottom left, top left, top right, bottom right
    std::array<Vec3, 4> GetLocalCorners() const; // the same around the pivot

    Graphic* GetGraphic() const { return m_Graphic; } // the running one of this object

    void OnEnable() override;

protected:
    bool IgnoresParents() const override;

private:
    friend class Graphic;
    Vec2 GetSizeInParent() const;

    Graphic* m_Graphic = nullptr;
};

Rect RectOf(const Placement& place); // the rectangle in its own units
std::array<Vec3, 4> CornersOf(const Placement& place);

void DescribeUiTransform();

} // namespace tessel
