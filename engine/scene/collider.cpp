/*
 * Answers where boxes and polygons lie in the world: their bounds, the point closest to a given
 * one and, for polygons, whether a point is inside. Each answer is worked out from the transform
 * at the time of the call, so a moved object needs no update. The polygon's answers all start from
 * Outline, which places its points in the world.
 */
#include "engine/scene/collider.h"

#include "engine/scene/scene_object.h"

namespace tessel {

namespace {

// A ray to the right crosses the outline an odd number of times.
bool Encloses(const std::vector<Vec3>& outline, Vec2 point)
{
    bool inside = false;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec3 from = outline[i], to = outline[(i + 1) % outline.size()];
        // The first test passes only edges with ends on different sides of the point's height, so
        // level edges drop out and the division is never by 0. A corner exactly at that height
        // counts as below: a line passing through it is counted once, a tip twice or not at all.
        if ((from.y > point.y) != (to.y > point.y) &&
            point.x < from.x + (to.x - from.x) * (point.y - from.y) / (to.y - from.y))
            inside = !inside;
    }
    return inside;
}

} // namespace

Vec3 ClosestOnSegment(Vec3 from, Vec3 to, Vec3 point)
{
    const Vec3 way = to - from;
    const float squared = glm::dot(way, way);
    // The dot product over the squared length is the share of the way, held within 0 and 1. From
    // (0, 0, 0) to (4, 0, 0), the point (5, 3, 0) gives 20 / 16, so 1, and the far end is
    // returned. A segment without length returns its start instead of dividing by 0.
    return squared > 0 ? from + way * Clamp01(glm::dot(point - from, way) / squared) : from;
}

Bounds BoxCollider::GetBounds() const
{
    return Bounds{m_Center, glm::abs(m_Size) / 2.0f}.Moved(GetTransform()->GetLocalToWorld());
}

Vec3 BoxCollider::ClosestPoint(Vec3 point) const
{
    // Turned but not scaled, so that a scale of 0 needs no inverse.
    const Quat rotation = GetTransform()->GetRotation();
    // The local point has the box's axes but the world's units, which is why the next line
    // multiplies the size by the world scale: size 4 at scale 2 reaches 4 to either side.
    const Vec3 center = GetTransform()->ToWorld(m_Center), local = glm::inverse(rotation) * (point - center);
    const Bounds box{Vec3(0), glm::abs(m_Size * GetTransform()->GetWorldScale()) / 2.0f};
    // An inside point is returned as it came, since turning it there and back would cost
    // exactness.
    return box.Contains(local) ? point : center + rotation * box.ClosestPoint(local);
}

std::vector<Vec3> PolygonCollider::Outline() const
{
    const Placement place = GetTransform()->Place();
    std::vector<Vec3> outline;
    // The offset is added before the placement, so it turns and scales with the object.
    for (Vec2 point : m_Points)
        outline.push_back(place.At(Vec3(point + m_Offset, 0)));
    return outline;
}

bool PolygonCollider::OverlapPoint(Vec2 point) const
{
    // Only this answer depends on the component running; bounds and closest point are given for a
    // disabled one too.
    return IsRunning() && Encloses(Outline(), point);
}

Bounds PolygonCollider::GetBounds() const
{
    const auto outline = Outline();
    // Starts at a corner, not at the world's origin, which would otherwise be included. Without
    // points the bounds shrink to the object's position.
    Bounds bounds{outline.empty() ? GetTransform()->GetPosition() : outline.front()};
    for (Vec3 corner : outline)
        bounds.Include(corner);
    return bounds;
}

Vec3 PolygonCollider::ClosestPoint(Vec3 point) const
{
    auto outline = Outline();
    if (Encloses(outline, Vec2(point)))
        return point;
    // Gives front() below something to return when there are no points.
    if (outline.empty())
        outline.push_back(GetTransform()->GetPosition());
    // With all corners at the point's depth, distances are measured in the plane alone and the
    // result keeps that depth.
    for (Vec3& corner : outline)
        corner.z = point.z;
    Vec3 best = outline.front();
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec3 onEdge = ClosestOnSegment(outline[i], outline[(i + 1) % outline.size()], point);
        if (glm::distance(onEdge, point) < glm::distance(best, point))
            best = onEdge;
    }
    return best;
}

void DescribeColliders()
{
    Describe<Collider, Component>("Collider")
        .Property("Bounds", &Collider::GetBounds)
        .Method("ClosestPoint", &Collider::ClosestPoint);
    Describe<BoxCollider, Collider>("BoxCollider")
        .Stored("Center", &BoxCollider::GetCenter, &BoxCollider::SetCenter)
        .Stored("Size", &BoxCollider::GetSize, &BoxCollider::SetSize);
    Describe<PolygonCollider, Collider>("PolygonCollider")
        .Stored("Points", &PolygonCollider::GetPoints, &PolygonCollider::SetPoints)
        .Stored("Offset", &PolygonCollider::GetOffset, &PolygonCollider::SetOffset)
        .Method("OverlapPoint", &PolygonCollider::OverlapPoint);
    Describe<RigidBody, Component>("RigidBody")
        .Stored("Constraints", &RigidBody::GetConstraints, &RigidBody::SetConstraints);
}

} // namespace tessel
