// Shapes that can be asked where they are. They are switched on and off like any component; nothing moves by itself.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/property.h"
#include "engine/scene/component.h"

namespace tessel {

// Everything is in world space.
class Collider : public Component {
public:
    virtual Bounds GetBounds() const = 0;
    virtual Vec3 ClosestPoint(Vec3 point) const = 0; // the point itself when inside
};

class BoxCollider : public Collider {
    PROPERTY(Vec3, Center, 0) // both in the object's own space
    PROPERTY(Vec3, Size, 1)

public:
    Bounds GetBounds() const override;
    Vec3 ClosestPoint(Vec3 point) const override;
};

// An outline in the world's plane x-y.
class PolygonCollider : public Collider {
    PROPERTY(std::vector<Vec2>, Points) // in the object's own space; the last is joined to the first
    PROPERTY(Vec2, Offset, 0)

public:
    bool OverlapPoint(Vec2 point) const; // never while it is switched off
    Bounds GetBounds() const override;
    Vec3 ClosestPoint(Vec3 point) const override; // at the point's own depth

private:
    std::vector<Vec3> Outline() const;
};

class RigidBody : public Component {
    PROPERTY(unsigned, Constraints, 0) // bits: which axes of position and rotation are frozen
};

Vec3 ClosestOnSegment(Vec3 from, Vec3 to, Vec3 point);

void DescribeColliders();

} // namespace tessel
