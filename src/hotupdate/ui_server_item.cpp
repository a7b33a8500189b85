/*
 * Shows one server in a list and passes its selection on to the owner's callback. Init has to run
 * first: it finds the text and the select item through the object's UIView and connects the
 * handler. A row does this for each of its items.
 */
#include "src/hotupdate/ui_server_item.h"

#include "engine/scene/scene_object.h"
#include "src/ui/core/ui_view.h"

void UIServerItem::Init(SelectHandler cb)
{
    m_CB = std::move(cb);
    auto* view = GetOwner()->Get<UIView>();
    // Without a view both pointers stay unset; the other methods test them and then do nothing
    // visible.
    if (!view)
        return;
    m_Text = view->GetUIComponent<tessel::Text>("info");
    m_SelectItem = view->GetUIComponent<UISelectItem>("selectItem");
    if (m_SelectItem)
        m_SelectItem->selectItemHandler = {this, &UIServerItem::OnSelectItem};
}

void UIServerItem::SetItemData(const BulletinConfigInfo& info, int32_t itemIndex)
{
    DataIndex = itemIndex;
    if (m_Text)
        m_Text->SetText(tessel::ToUtf16(info.name));
}

void UIServerItem::DisableWhenSelected(bool disable)
{
    if (m_SelectItem)
        m_SelectItem->disableWhenSelected = disable;
}

void UIServerItem::ShowSelected(bool selected)
{
    if (m_SelectItem)
        m_SelectItem->SetState(selected ? UISelectItem::selected : UISelectItem::normal);
}

// The handler holds a plain pointer to this item, so it is taken off before the item goes;
// otherwise a later click would call a destroyed object.
void UIServerItem::OnDestroy()
{
    if (m_SelectItem)
        m_SelectItem->selectItemHandler = nullptr;
}

void UIServerItemRow::Init(const UIServerItem::SelectHandler& cb)
{
    // Slots of the list may be empty. Every item present gets the same callback.
    for (const auto& item : mItemList)
        if (item)
            item->Init(cb);
}

void DescribeServerItems()
{
    tessel::Describe<UIServerItem, tessel::Component>("UIServerItem");
    tessel::Describe<UIServerItemRow, tessel::Component>("UIServerItemRow")
        .Data("mItemList", &UIServerItemRow::mItemList);
}
