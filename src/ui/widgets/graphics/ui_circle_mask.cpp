/*
 * Builds the disc as a fan of quads around the pivot, with texture coordinates spread over the
 * rectangle. The rectangle's change limits the thickness, which the fan does not read; a new
 * segment count goes through ChangeLook. With a bad count or an empty rectangle no vertices are
 * added.
 */
#include "src/ui/widgets/graphics/ui_circle_mask.h"

#include "engine/scene/component_faults.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace tessel;

namespace {
// The fan takes one quad more than it has segments: 16,001 * 4 = 64,004 vertices, still below
// 65,536.
constexpr int32_t kMostSegments = 16'000; // four vertices each: what a mesh with indexes of 16 bits holds
}

void UICircleMask::OnRectChanged()
{
    // The inner max keeps the upper bound from falling below 0, as std::clamp needs its bounds in
    // order.
    thickness = std::clamp(thickness, 0.0f, std::max(0.0f, GetLocalRect().width / 2));
}

void UICircleMask::OnPopulate(VertexList& vertices)
{
    if (_segments < 1 || _segments > kMostSegments)
        return LogFault(*this, "needs 1 to 16000 segments");
    const Rect rect = GetLocalRect();
    // The texture coordinates divide by both sides.
    if (rect.width == 0 || rect.height == 0)
        return;
    const auto vertexAt = [&](Vec2 point) {
        Vertex vertex{.m_Position = Vec3(point, 0), .m_Color = GetTint()};
        vertex.m_Uv[0] = point / Vec2(rect.width, rect.height) + 0.5f;
        return vertex;
    };
    // A pivot of 0.5 in a width of 80 gives 40.
    const float radius = GetRect()->GetPivot().x * rect.width;
    const Vertex centre = vertexAt({0, 0});
    Vertex before = centre;
    // Starts at the left and goes on through the bottom. The turn at 0 joins the centre to the
    // first rim point, without area; the last one closes the circle.
    for (int32_t i = 0; i <= _segments; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / float(_segments);
        const Vertex rim = vertexAt(-radius * Vec2(std::cos(angle), std::sin(angle)));
        // The braces evaluate from left to right: the old rim point is taken out before the new
        // one takes its place.
        vertices.AddQuad({std::exchange(before, rim), rim, centre, centre});
    }
}

void DescribeCircleMask()
{
    Describe<UICircleMask, Graphic>("UICircleMask")
        .Data("thickness", &UICircleMask::thickness)
        .Stored("segments", &UICircleMask::segments, &UICircleMask::SetSegments);
}
