#pragma once
#include "engine/ui/canvas.h"

#include <algorithm>

namespace tessel {

// The pixels that a rectangle covers, origin bottom left.
inline Rect ScreenRect(const Placement& place, const Camera* camera)
{
    Vec2 least(1e9f), most(-1e9f);
    for (Vec3 corner : CornersOf(place)) {
        const Vec2 at = Vec2(camera ? camera->WorldToScreen(corner) : corner);
        least = glm::min(least, at);
        most = glm::max(most, at);
    }
    return {least.x, least.y, most.x - least.x, most.y - least.y};
}

} // namespace tessel
