/*
 * Builds turned rectangles on the ground, carries them between local and world space and tests
 * them for overlap. The constructor derives axes, corners and the box's extent along its own axes,
 * and Intersects relies on these, so a box whose centre, size or rotation was changed needs Derive
 * first.
 */
#include "src/render/grass/obb.h"

#include "engine/core/type.h"

#include <algorithm>

using namespace tessel;

namespace {

Vec2 Carry(const Matrix& by, Vec2 point)
{
    const Vec4 carried = by * Vec4(point.x, 0, point.y, 1);
    return {carried.x, carried.z};
}

float YawOf(const Matrix& matrix)
{
    return ToEuler(LookRotation(Vec3(matrix[2]), Vec3(matrix[1]))).y;
}

} // namespace

OBB::OBB(Vec2 middle, Vec2 extent, float degrees)
    : center(middle), size(extent), rotation(degrees), halfSize(extent * 0.5f)
{
    // From the angle and not from the corners, so that a box without width has axes too.
    const float sin = std::sin(glm::radians(degrees)), cos = std::cos(glm::radians(degrees));
    // At 90 degrees the axes are (0, -1) and (1, 0). A size of (4, 2) about the origin then puts
    // p0 at (-1, 2) and p2 at (1, -2).
    axisX = {cos, -sin};
    axisY = {sin, cos};
    const Vec2 across = axisX * halfSize.x, along = axisY * halfSize.y;
    p0 = center - across - along;
    p1 = center + across - along;
    p2 = center + across + along;
    p3 = center - across + along;
    std::tie(minAxisX, maxAxisX) = Project(axisX);
    std::tie(minAxisY, maxAxisY) = Project(axisY);
}

OBB OBB::TransformToWorld(const Matrix& localToWorld, const OBBLocal& box)
{
    return {Carry(localToWorld, box.center), box.size, box.rotation + YawOf(localToWorld)};
}

OBB::OBBLocal OBB::TransformToLocal(const Matrix& worldToLocal, const OBB& box)
{
    // The yaw comes from the inverse so that exactly what TransformToWorld added is taken off: 10
    // degrees under a yaw of 30 become 40, and 10 again. With a tilt, the yaw of worldToLocal
    // itself would differ.
    return {Carry(worldToLocal, box.center), box.size, box.rotation - YawOf(glm::inverse(worldToLocal))};
}

Vec2 OBB::ClosestPointOBB(Vec2 point) const
{
    // The absolute value keeps the lower bound of the clamp below the upper one when a size is
    // negative.
    const Vec2 away = point - center, half = glm::abs(halfSize);
    return center + axisX * glm::clamp(glm::dot(away, axisX), -half.x, half.x) +
           axisY * glm::clamp(glm::dot(away, axisY), -half.y, half.y);
}

bool OBB::Intersects(const OBB& other) const
{
    // Two rectangles are apart exactly when a gap shows along one of their four side directions,
    // so the first gap settles it.
    return !other.ProjectionIsNotIntersect(axisX, minAxisX, maxAxisX) &&
           !other.ProjectionIsNotIntersect(axisY, minAxisY, maxAxisY) &&
           !ProjectionIsNotIntersect(other.axisX, other.minAxisX, other.maxAxisX) &&
           !ProjectionIsNotIntersect(other.axisY, other.minAxisY, other.maxAxisY);
}

std::pair<float, float> OBB::Project(Vec2 axis) const
{
    const auto [least, most] =
        std::minmax({glm::dot(p0, axis), glm::dot(p1, axis), glm::dot(p2, axis), glm::dot(p3, axis)});
    // Squared with the sign kept, which preserves the order: -3 and 2 become -9 and 4. Whatever is
    // compared with these must have the same form.
    return {least * std::abs(least), most * std::abs(most)};
}

bool OBB::ProjectionIsNotIntersect(Vec2 axis, float min, float max) const
{
    const auto [least, most] = Project(axis);
    return !(most > min && least < max); // written so that a box that is not a number covers nothing
}

void DescribeOBB()
{
    Describe<OBB::OBBLocal>("OBB.OBBLocal")
        .Data("center", &OBB::OBBLocal::center)
        .Data("size", &OBB::OBBLocal::size)
        .Data("rotation", &OBB::OBBLocal::rotation);
    Describe<OBB>("OBB")
        .Data("center", &OBB::center)
        .Data("size", &OBB::size)
        .Data("rotation", &OBB::rotation)
        .Data("halfSize", &OBB::halfSize)
        .Data("p0", &OBB::p0)
        .Data("p1", &OBB::p1)
        .Data("p2", &OBB::p2)
        .Data("p3", &OBB::p3)
        .Data("axisX", &OBB::axisX)
        .Data("axisY", &OBB::axisY)
        .Data("minAxisX", &OBB::minAxisX)
        .Data("maxAxisX", &OBB::maxAxisX)
        .Data("minAxisY", &OBB::minAxisY)
        .Data("maxAxisY", &OBB::maxAxisY);
}
