// The geometry of a paged grid. A group is one line of cells across the way it scrolls; a rate is the progress from 0
// at the content's start to 1 at its end. Content that fits its view has the rate 0 everywhere.
#pragma once
#include "engine/ui/grid_layout.h"
#include "engine/ui/scroll_rect.h"

class K4VScrollViewPosCalc {
public:
    void Init(const tessel::GridLayout& grid, tessel::Vec2 cellsize); // (0, 0): the grid's own
    bool IsHorizontal() const { return constraint == tessel::GridConstraint::Rows; }
    int Axis() const { return IsHorizontal() ? 0 : 1; }
    int32_t GroupCount(int32_t itemCount) const { return itemCount > 0 ? (itemCount - 1) / constraintCount + 1 : 0; }

    tessel::Vec2 CalcContentSize(int32_t itemCount, tessel::Vec2 rectsizeDelta); // the rates follow from it
    int32_t GetShowCountOnePage(tessel::Vec2 rectsizeDelta) const;
    tessel::Vec3 CalcPos(int32_t index) const;                            // a cell's middle, y upwards
    tessel::Vec2 PosFromGroup(int32_t group, int32_t indexingroup) const; // its top left corner, y downwards
    int32_t GroupFromPos(float pos) const;
    int32_t GroupFromRate(float rate) const { return GroupFromPos(m_totalMoveLength * rate); }
    float RateFromGroup(int32_t index) const;                 // of the group of this item
    float OneGroupRate() const { return RateOf(cellSize.x); } // by the width, also when standing
    float RateFromValueChange(tessel::Vec2 value) const { return IsHorizontal() ? value.x : 1 - value.y; }
    static float AdjustRate(float rate) { return tessel::Clamp01(rate); }

    tessel::SharedRecord<tessel::Padding> padding; // the grid's own
    tessel::Vec2 cellSize{0}, spacing{0};
    tessel::GridConstraint constraint = tessel::GridConstraint::Rows;
    int32_t constraintCount = 1; // items a group

private:
    bool IsConstrained() const { return IsHorizontal() || constraint == tessel::GridConstraint::Columns; }
    float RateOf(float length) const { return m_totalMoveLength > 0 ? length / m_totalMoveLength : 0; }

    float m_totalMoveLength = 0;
};

// Between rates and the scroll rect's own position, which counts from the bottom.
class K4VScrollViewRate {
public:
    K4VScrollViewRate(tessel::ScrollRect* scrollRect, const K4VScrollViewPosCalc& posCalc) // borrowed
        : m_scrollRect(scrollRect), m_posCalc(posCalc)
    {
    }
    float GetCurRate() const { return m_scrollRect ? TransRate(m_scrollRect->GetPosition(m_posCalc.Axis())) : 0; }
    float GetBeginRate() const { return TransRate(0); }
    float GetEndRate() const { return TransRate(1); }
    float TransRate(float floatRate) const { return m_posCalc.IsHorizontal() ? floatRate : 1 - floatRate; }

private:
    tessel::Ref<tessel::ScrollRect> m_scrollRect;
    const K4VScrollViewPosCalc& m_posCalc;
};
