// What a camera can see: of space, and of the layers.
#pragma once
#include "engine/core/geometry.h"

#include <array>

namespace tessel {

// Six planes that look inwards: left, right, bottom, top, near, far.
using Frustum = std::array<Plane, 6>;

inline Frustum FrustumOf(const Matrix& worldToClip)
{
    const Matrix rows = glm::transpose(worldToClip);
    Frustum frustum;
    for (int side = 0; side < 6; ++side) {
        const Vec4 plane = side % 2 == 0 ? rows[3] + rows[side / 2] : rows[3] - rows[side / 2];
        const float length = glm::length(Vec3(plane));
        frustum[side] = {Vec3(plane) / length, plane.w / length};
    }
    return frustum;
}

// False only when all of it lies beyond one plane.
inline bool IsInside(const Frustum& frustum, const Bounds& box)
{
    for (const Plane& plane : frustum)
        if (plane.DistanceTo(box.m_Center) + glm::dot(glm::abs(plane.m_Normal), box.m_Extents) < 0)
            return false;
    return true;
}

inline bool HasLayer(int mask, int layer)
{
    return layer >= 0 && layer < 32 && (mask >> layer & 1);
}

} // namespace tessel
