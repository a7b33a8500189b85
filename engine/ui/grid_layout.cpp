/*
 * Places the active children of a rectangle into equal cells and tells how much room they need.
 * Both start from the number of cells in a line, which is set or derived from the width, and a
 * hidden child leaves no gap. With Rows the two axes swap and a line runs downwards.
 */
#include "engine/ui/grid_layout.h"

#include <algorithm>

namespace tessel {

namespace {
constexpr float kTolerance = 0.01f; // cells that fill a row exactly fit, however a canvas's scale has rounded its width
} // namespace

int GridLayout::CellsInLine() const
{
    if (m_Constraint != GridConstraint::Free)
        return std::max(m_ConstraintCount, 1);
    // n cells need n widths and n - 1 gaps, hence the spacing added to the room: 320 wide with
    // cells of 100 and gaps of 10 gives 330 / 110 = 3.
    const float room = GetTransform()->GetSize().x - m_Padding->Total().x;
    const float fitting = (room + kTolerance + m_Spacing.x) / (m_CellSize.x + m_Spacing.x);
    // The cap keeps the quotient within int when cell and gap add up to zero; more cells than
    // children would change nothing.
    return fitting >= 1 ? int(std::min(fitting, float(GetTransform()->ChildCount() + 1))) : 1;
}

Vec2 GridLayout::GetPreferredSize() const
{
    int count = 0;
    EachActiveChild(*GetTransform(), [&](const UiTransform&) { ++count; });
    // Seven children in lines of three give 6 / 3 + 1 = 3 lines. Without children inLine is 0 and
    // the division is skipped.
    const int inLine = std::min(CellsInLine(), count), lines = count ? (count - 1) / inLine + 1 : 0;
    const Vec2 cells = m_Constraint == GridConstraint::Rows ? Vec2(lines, inLine) : Vec2(inLine, lines);
    return cells * m_CellSize + glm::max(cells - 1.0f, 0.0f) * m_Spacing + m_Padding->Total();
}

void GridLayout::Rebuild(LayoutStage stage)
{
    if (stage != LayoutStage::Layout)
        return;
    const int inLine = CellsInLine();
    int index = 0;
    EachActiveChild(*GetTransform(), [&](UiTransform& child) {
        const int line = index / inLine, place = index % inLine;
        const Vec2 cell = m_Constraint == GridConstraint::Rows ? Vec2(line, place) : Vec2(place, line);
        const Vec2 corner = m_Padding->Before() + cell * (m_CellSize + m_Spacing); // y down
        child.SetAnchorMin({0, 1});
        child.SetAnchorMax({0, 1});
        child.SetSizeDelta(m_CellSize);
        // Child 4 in lines of three sits in cell (1, 1): with cells of 100, gaps of 10 and no
        // padding its corner is (110, 110), and a central pivot lands at (160, -160), since y runs
        // up here.
        child.SetAnchoredPosition(Vec2(corner.x, -corner.y - m_CellSize.y) + child.GetPivot() * m_CellSize);
        ++index;
    });
}

void DescribeGridLayout()
{
    Describe<GridConstraint>("GridConstraint")
        .Constant("Free", GridConstraint::Free)
        .Constant("Columns", GridConstraint::Columns)
        .Constant("Rows", GridConstraint::Rows);
    Describe<GridLayout, Component>("GridLayout")
        .Stored("Padding", &GridLayout::GetPadding, &GridLayout::SetPadding)
        .Stored("CellSize", &GridLayout::GetCellSize, &GridLayout::SetCellSize)
        .Stored("Spacing", &GridLayout::GetSpacing, &GridLayout::SetSpacing)
        .Stored("Constraint", &GridLayout::GetConstraint, &GridLayout::SetConstraint)
        .Stored("ConstraintCount", &GridLayout::GetConstraintCount, &GridLayout::SetConstraintCount)
        .Property("PreferredSize", &GridLayout::GetPreferredSize);
}

} // namespace tessel
