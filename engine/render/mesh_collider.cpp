#include "engine/render/mesh_collider.h"

#include "engine/scene/scene_object.h"

#include <cmath>
#include <numbers>

namespace tessel {

namespace {

// Corners are given as seen from the point that is asked about, which so lies at the origin.

Vec3 Nearer(Vec3 a, Vec3 b)
{
    return glm::dot(b, b) < glm::dot(a, a) ? b : a;
}

Vec3 NearestOfTriangle(Vec3 a, Vec3 b, Vec3 c)
{
    const Vec3 normal = glm::cross(b - a, c - a), origin(0);
    auto isWithin = [&](Vec3 from, Vec3 to) { return glm::dot(glm::cross(from, to), normal) > 0; };
    if (isWithin(a, b) && isWithin(b, c) && isWithin(c, a))
        return normal * (glm::dot(a, normal) / glm::dot(normal, normal));
    return Nearer(Nearer(ClosestOnSegment(a, b, origin), ClosestOnSegment(b, c, origin)),
                  ClosestOnSegment(c, a, origin));
}

// How much of the view from the origin a triangle covers, signed by the side it shows.
float SolidAngle(Vec3 a, Vec3 b, Vec3 c)
{
    const float toA = glm::length(a), toB = glm::length(b), toC = glm::length(c);
    return 2 * std::atan2(glm::dot(a, glm::cross(b, c)),
                          toA * toB * toC + glm::dot(a, b) * toC + glm::dot(b, c) * toA + glm::dot(c, a) * toB);
}

} // namespace

Bounds MeshCollider::GetBounds() const
{
    return (m_Mesh ? m_Mesh->GetBounds() : Bounds()).Moved(GetTransform()->GetLocalToWorld());
}

Vec3 MeshCollider::ClosestPoint(Vec3 point) const
{
    const Placement place = GetTransform()->Place();
    const std::vector<int> triangles = m_Mesh ? m_Mesh->GetTriangles() : std::vector<int>();
    if (triangles.empty())
        return place.m_Origin;
    auto corner = [&](size_t i) { return place.At(m_Mesh->GetVertices()[triangles[i]]) - point; };
    Vec3 nearest = corner(0);
    float covered = 0;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vec3 a = corner(i), b = corner(i + 1), c = corner(i + 2);
        nearest = Nearer(nearest, NearestOfTriangle(a, b, c));
        covered += SolidAngle(a, b, c);
    }
    // From inside the mesh covers the whole view, 4 pi; from outside front and back cancel out.
    return std::abs(covered) > 3 * std::numbers::pi ? point : point + nearest;
}

void DescribeMeshCollider()
{
    Describe<MeshCollider, Collider>("MeshCollider").Stored("Mesh", &MeshCollider::GetMesh, &MeshCollider::SetMesh);
}

} // namespace tessel
