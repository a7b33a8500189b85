// Cuts all that lies below it to its rectangle: what is hit, and what is drawn. It changes no material.
#pragma once
#include "engine/ui/canvas.h"

namespace tessel {

class Mask : public Component, public IHitFilter {
public:
    bool IsHitValid(Vec2 screen, Camera* camera) override;
};

void DescribeMask();

} // namespace tessel
