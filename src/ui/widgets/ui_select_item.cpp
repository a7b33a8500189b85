#include "src/ui/widgets/ui_select_item.h"

void UISelectItem::SetState(State state)
{
    if (mState != disable || state != selected)
        mState = state;
}

void UISelectItem::OnPointer(tessel::PointerKind kind, const tessel::PointerData&)
{
    const bool deaf = mState == disable || (mState == selected && disableWhenSelected);
    if (kind == tessel::PointerKind::Click && !deaf && selectItemHandler)
        selectItemHandler(itemIndex);
}

void DescribeSelectItem()
{
    tessel::Describe<UISelectItem, tessel::Component>("UISelectItem").Data("disableWhenSelected", &UISelectItem::disableWhenSelected);
}
