// A view and the content that moves behind it, as two boxes in the view's own space.
#pragma once
#include "engine/ui/ui_transform.h"

namespace tessel {

struct ScrollBounds {
    // A content that is smaller than the view counts as large as it, and rests against it by its pivot.
    static ScrollBounds Measure(const UiTransform& view, const UiTransform& content);

    Vec2 Range() const { return m_Content.Size() - m_View.Size(); } // how far the content can move; never negative
    Vec2 WayBack(Vec2 move = Vec2(0)) const; // what makes the content cover the view again after this move
    bool operator==(const ScrollBounds&) const = default;

    Rect m_View, m_Content;
};

// Where `inner` stands in the space of `outer`. Below it no way leads through the world, where a long list would lose
// its last digits.
Placement PlaceWithin(const Transform& outer, const Transform& inner);

} // namespace tessel
