// Puts the active children of a rectangle in a row or a column: in every frame before the canvases are drawn, and at
// once when asked. Across the row they stay where they are.
#pragma once
#include "engine/ui/layout_queue.h"
#include "engine/ui/padding.h"

namespace tessel {

class StackLayout : public Component, public ILayoutElement {
    PROPERTY(bool, Vertical, false) // the first child on top
    PROPERTY(SharedRecord<Padding>, Padding)
    PROPERTY(float, Spacing, 0)
    PROPERTY(float, Alignment, 0.5f) // 0: from the left or top edge, 0.5: centred, 1: up to the other edge

public:
    Vec2 GetPreferredSize() const override; // the whole row and its thickest child, with the padding
    void Rebuild(LayoutStage stage) override;
    void OnEnable() override { LayoutQueue::Keep(this); }
};

void DescribeStackLayout();

} // namespace tessel
