// Chooses how the root canvas on its object follows the screen: it sets that canvas's reference size in every frame.
#pragma once
#include "engine/ui/layout_queue.h"

namespace tessel {

// Which of the two scales counts, of the screen's width and height to those of the reference size.
enum class ScreenMatch { Smaller, Larger, Width, Height };

class CanvasScaler : public Component, public ILayoutElement {
    PROPERTY(Vec2, ReferenceSize, 0) // 0: a unit is a pixel
    PROPERTY(ScreenMatch, Match, ScreenMatch::Smaller)

public:
    float GetScaleFactor() const; // pixels a unit

    void OnEnable() override;
    void Rebuild(LayoutStage stage) override;
};

void DescribeCanvasScaler();

} // namespace tessel
