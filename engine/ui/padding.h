// The room that a layout leaves between the edges of its rectangle and its children.
#pragma once
#include "engine/core/geometry.h"

namespace tessel {

struct Padding {
    Vec2 Before() const { return Vec2(m_Left, m_Top); }
    Vec2 Total() const { return Before() + Vec2(m_Right, m_Bottom); }

    int m_Left = 0, m_Right = 0, m_Top = 0, m_Bottom = 0;
};

void DescribePadding();

} // namespace tessel
