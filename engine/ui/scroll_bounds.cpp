/*
 * Measures view and content as boxes in the view's space and finds the move that closes a gap
 * between them. Measure relies on PlaceWithin, which climbs the parents or, for unrelated
 * transforms, goes through the world.
 */
#include "engine/ui/scroll_bounds.h"

#include <algorithm>

namespace tessel {

namespace {

// Climbs from inner to outer and places each step in the one above. At outer itself, size and
// pivot alone are kept, which makes it the origin.
Placement PlaceBelow(const Transform& outer, const Transform& inner)
{
    if (&inner != &outer)
        return inner.PlaceIn(PlaceBelow(outer, *inner.GetParent()));
    const Placement own = outer.Place();
    return {.m_Size = own.m_Size, .m_Pivot = own.m_Pivot};
}

// For a view from 0 to 100, content from 10 to 210 gives -10, from -150 to 50 gives 50, and from
// -50 to 150 gives 0.
float WayBackAlong(float viewFrom, float viewTo, float from, float to)
{
    return from > viewFrom ? viewFrom - from : std::max(viewTo - to, 0.0f);
}

} // namespace

Placement PlaceWithin(const Transform& outer, const Transform& inner)
{
    if (inner.IsChildOf(&outer))
        return PlaceBelow(outer, inner);
    Placement place = inner.Place();
    const Matrix space = outer.GetLocalToWorld();
    if (glm::determinant(space) == 0) // scaled to nothing
        return place;
    const Matrix back = glm::inverse(space);
    place.m_Origin = Vec3(back * Vec4(place.m_Origin, 1));
    for (Vec3* axis : {&place.m_X, &place.m_Y, &place.m_Z})
        *axis = Vec3(back * Vec4(*axis, 0));
    return place;
}

ScrollBounds ScrollBounds::Measure(const UiTransform& view, const UiTransform& content)
{
    const Rect viewRect = view.GetLocalRect();
    const auto corners = CornersOf(PlaceWithin(view, content));
    Vec2 least(corners[0]), most(corners[0]);
    for (Vec3 corner : corners) {
        least = glm::min(least, Vec2(corner));
        most = glm::max(most, Vec2(corner));
    }
    const Vec2 size = glm::max(most - least, viewRect.Size());
    // Content 40 high in a view of 100 gains 60; with pivot 1 it is added below, and the top
    // stays.
    least -= (size - (most - least)) * content.GetPivot();
    return {viewRect, {least.x, least.y, size.x, size.y}};
}

Vec2 ScrollBounds::WayBack(Vec2 move) const
{
    return {WayBackAlong(m_View.x, m_View.XMax(), m_Content.x + move.x, m_Content.XMax() + move.x),
            WayBackAlong(m_View.y, m_View.YMax(), m_Content.y + move.y, m_Content.YMax() + move.y)};
}

} // namespace tessel
