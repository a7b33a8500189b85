/*
 * Converts between item indexes, groups and places in the content, from settings that Init copies
 * off the grid. CalcContentSize also stores how far the content can travel, so it is more than a
 * query. Places are measured from the top left with y growing downwards, until CalcPos flips the
 * sign.
 */
#include "src/ui/scroll/grid/k4v_scroll_view_pos_calc.h"

#include <algorithm>
#include <cmath>

using tessel::Vec2;

namespace {
int32_t Truncated(float number) // far enough from the ends of the type for the sums that follow
{
    // Clamped before the cast, which is undefined for a float outside the int range.
    return std::isnan(number) ? 0 : int32_t(std::clamp(number, -1e9f, 1e9f));
}
} // namespace

void K4VScrollViewPosCalc::Init(const tessel::GridLayout& grid, Vec2 cellsize)
{
    spacing = grid.GetSpacing();
    cellSize = cellsize == Vec2(0) ? grid.GetCellSize() : cellsize;
    constraint = grid.GetConstraint();
    // At least 1, because indexes are divided by it.
    constraintCount = std::max(grid.GetConstraintCount(), 1);
    padding = grid.GetPadding();
}

Vec2 K4VScrollViewPosCalc::CalcContentSize(int32_t itemCount, Vec2 rectsizeDelta)
{
    if (!IsConstrained())
        return Vec2(0);
    const int axis = Axis();
    const auto lines = float(GroupCount(itemCount));
    const Vec2 margins = Vec2(padding->m_Left, padding->m_Top) + Vec2(padding->m_Right, padding->m_Bottom);
    Vec2 size = rectsizeDelta;
    // Spacing lies only between lines: 4 lines of 100 with spacing 10 and margins of 20 give 400 +
    // 30 + 20 = 450. In a view of 300 that leaves 150 to travel.
    size[axis] = cellSize[axis] * lines + spacing[axis] * std::max(lines - 1, 0.0f) + margins[axis];
    m_totalMoveLength = std::max(size[axis] - rectsizeDelta[axis], 0.0f);
    return size;
}

int32_t K4VScrollViewPosCalc::GetShowCountOnePage(Vec2 rectsizeDelta) const
{
    const Vec2 fitting = glm::floor(rectsizeDelta / cellSize);
    // The window moves on half a cell before a column has left: till then the view reaches into this many.
    const float touched = std::floor((rectsizeDelta.x - cellSize.x / 2) / (cellSize.x + spacing.x)) + 2;
    const float lines = std::max(fitting.x + 1, IsHorizontal() ? touched : fitting.y + 2);
    return Truncated(float(constraintCount) * lines);
}

Vec2 K4VScrollViewPosCalc::PosFromGroup(int32_t group, int32_t indexingroup) const
{
    const Vec2 cell = IsHorizontal() ? Vec2(group, indexingroup) : Vec2(indexingroup, group);
    return (cellSize + spacing) * cell + Vec2(padding->m_Left, padding->m_Top);
}

tessel::Vec3 K4VScrollViewPosCalc::CalcPos(int32_t index) const
{
    // With 3 items a group, index 7 is group 2, place 1.
    const Vec2 middle = PosFromGroup(index / constraintCount, index % constraintCount) + cellSize / 2.0f;
    return IsConstrained() ? tessel::Vec3(middle.x, -middle.y, 0) : tessel::Vec3(0);
}

int32_t K4VScrollViewPosCalc::GroupFromPos(float pos) const
{
    return Truncated((pos - PosFromGroup(0, 0)[Axis()]) / (spacing + cellSize)[Axis()]);
}

float K4VScrollViewPosCalc::RateFromGroup(int32_t index) const
{
    // Takes an item's index, not a group's; all items of a group give the same rate.
    return RateOf(PosFromGroup(index / constraintCount, 0)[Axis()]);
}
