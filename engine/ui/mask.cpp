/*
 * Accepts a hit where the screen point, brought into the mask's own space, exists and lies inside
 * its rectangle.
 */
#include "engine/ui/mask.h"

#include "engine/core/type.h"

namespace tessel {

bool Mask::IsHitValid(Vec2 screen, Camera* camera)
{
    const Placement place = GetTransform()->Place();
    const auto point = ScreenToLocal(place, screen, camera);
    return point && RectOf(place).Contains(*point);
}

void DescribeMask()
{
    Describe<Mask, Component>("Mask");
}

} // namespace tessel
