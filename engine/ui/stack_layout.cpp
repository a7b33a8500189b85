/*
 * Measures the active children along one axis and sets them one behind the other, changing their
 * positions but not their sizes. Rebuild takes the room left over from GetPreferredSize, so both
 * must count spacing and padding alike.
 */
#include "engine/ui/stack_layout.h"

#include <algorithm>

namespace tessel {

Vec2 StackLayout::GetPreferredSize() const
{
    const Placement own = GetTransform()->Place();
    const int axis = m_Vertical ? 1 : 0;
    Vec2 size(0);
    float gap = 0;
    EachActiveChild(*GetTransform(), [&](const UiTransform& child) {
        const Vec2 its = child.PlaceIn(own).m_Size;
        // The gap is 0 before the first child and the spacing before each later one.
        size[axis] += std::exchange(gap, m_Spacing) + its[axis];
        size[1 - axis] = std::max(size[1 - axis], its[1 - axis]);
    });
    return size + m_Padding->Total();
}

void StackLayout::Rebuild(LayoutStage stage)
{
    if (stage != LayoutStage::Layout)
        return;
    const Placement own = GetTransform()->Place();
    const int axis = m_Vertical ? 1 : 0;
    // In a width of 400, two children of 100 with a spacing of 10 leave 190; centred, they start
    // at 95 and 205. If they need more than there is, this is negative and a centred row sticks
    // out at both ends.
    const float spare = own.m_Size[axis] - GetPreferredSize()[axis];
    float passed = m_Padding->Before()[axis] + spare * m_Alignment; // from the left or top edge
    EachActiveChild(*GetTransform(), [&](UiTransform& child) {
        const float size = child.PlaceIn(own).m_Size[axis];
        const float low = m_Vertical ? RectOf(own).YMax() - passed - size : RectOf(own).x + passed;
        Vec2 position = child.GetAnchoredPosition();
        // From the child's lower or left edge to its pivot, then relative to its anchor, as
        // anchored positions are counted.
        position[axis] = low + size * child.GetPivot()[axis] - child.AnchorIn(own)[axis];
        child.SetAnchoredPosition(position);
        passed += size + m_Spacing;
    });
}

void DescribeStackLayout()
{
    Describe<StackLayout, Component>("StackLayout")
        .Stored("Vertical", &StackLayout::GetVertical, &StackLayout::SetVertical)
        .Stored("Padding", &StackLayout::GetPadding, &StackLayout::SetPadding)
        .Stored("Spacing", &StackLayout::GetSpacing, &StackLayout::SetSpacing)
        .Stored("Alignment", &StackLayout::GetAlignment, &StackLayout::SetAlignment)
        .Property("PreferredSize", &StackLayout::GetPreferredSize);
}

} // namespace tessel
