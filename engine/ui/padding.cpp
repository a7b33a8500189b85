/*
 * Registers the four edge widths by name, so that data can set them on a new Padding.
 */
#include "engine/ui/padding.h"

#include "engine/core/type.h"

namespace tessel {

void DescribePadding()
{
    Describe<Padding>("Padding")
        .New<>()
        .Data("Left", &Padding::m_Left)
        .Data("Right", &Padding::m_Right)
        .Data("Top", &Padding::m_Top)
        .Data("Bottom", &Padding::m_Bottom);
}

} // namespace tessel
