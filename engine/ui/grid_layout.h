// Puts the active children of a rectangle into equal cells, from its top left corner: in every frame before the
// canvases are drawn, and at once when asked.
#pragma once
#include "engine/ui/layout_queue.h"
#include "engine/ui/padding.h"

namespace tessel {

enum class GridConstraint {
    Free,    // row by row, as many columns as fit
    Columns, // row by row
    Rows     // column by column
};

class GridLayout : public Component, public ILayoutElement {
    PROPERTY(SharedRecord<Padding>, Padding)
    PROPERTY(Vec2, CellSize, 100)
    PROPERTY(Vec2, Spacing, 0)
    PROPERTY(GridConstraint, Constraint, GridConstraint::Free)
    PROPERTY(int, ConstraintCount, 2) // of columns or rows; below 1 counts as 1

public:
    Vec2 GetPreferredSize() const override;
    void Rebuild(LayoutStage stage) override;
    void OnEnable() override { LayoutQueue::Keep(this); }

private:
    int CellsInLine() const;
};

void DescribeGridLayout();

} // namespace tessel
