/*
 * Passes a click on to selectItemHandler with index -1, unless the item is disabled, or is
 * selected while disableWhenSelected holds.
 */
#include "src/ui/widgets/ui_select_item.h"

void UISelectItem::OnPointer(tessel::PointerKind kind, const tessel::PointerData&)
{
    const bool deaf = m_State == disable || (m_State == selected && disableWhenSelected);
    if (kind == tessel::PointerKind::Click && !deaf && selectItemHandler)
        selectItemHandler(-1);
}

void DescribeSelectItem()
{
    tessel::Describe<UISelectItem, tessel::Component>("UISelectItem")
        .Data("disableWhenSelected", &UISelectItem::disableWhenSelected);
}
