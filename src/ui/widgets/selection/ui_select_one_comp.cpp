/*
 * Keeps a list of the items below its object and sets their states from one index. A click or an
 * assigned index ends in SelectHandler, which stores the index, updates the items and then tells
 * the listener. The list is collected when first asked for, and InitHandler renews and numbers it
 * on the first SetSelectIndex and on the next one after a Reset.
 */
#include "src/ui/widgets/selection/ui_select_one_comp.h"

#include "engine/data/text.h"
#include "engine/scene/scene_object.h"

#include <stdexcept>

void UISelectOneComp::SelectHandler(int32_t itemIndex)
{
    // Stored first, as SetItemsState reads it.
    mSelectIndex = itemIndex;
    SetItemsState();
    if (onSeletItemTriggerHandler)
        onSeletItemTriggerHandler(mSelectIndex);
}

void UISelectOneComp::SetSelectIndex(int32_t value)
{
    if (changed)
        InitHandler();
    // std::ssize is signed, so -1 passes; against an unsigned size it would turn into a huge
    // number and throw. With 3 items, 3 passes and 4 throws.
    if (const auto count = std::ssize(selectItems()); value > count)
        throw std::out_of_range(tessel::Format("this index is wrong！value is{0},but length is{1}", value, count));
    SelectHandler(value);
}

const UISelectOneComp::Items& UISelectOneComp::selectItems()
{
    if (!mSelectItems) {
        const auto found = GetOwner()->AllInChildren<UISelectItem>(true);
        mSelectItems.emplace(found.begin(), found.end());
    }
    return *mSelectItems;
}

void UISelectOneComp::InitHandler()
{
    changed = false; // first: a handler of an item may select by index itself
    mSelectItems.reset();
    const Items items = selectItems();
    for (int32_t i = 0; i < std::ssize(items); ++i) {
        if (items[i]) {
            items[i]->selectItemHandler = {this, &UISelectOneComp::SelectHandler};
            items[i]->SetItemIndex(i);
        }
        // Asked again, because SetItemIndex may run a handler that destroys the item. Normal also
        // undoes the disabling that SetItemIndex gives an item without a collider.
        if (items[i])
            items[i]->SetState(UISelectItem::normal);
    }
}

void UISelectOneComp::SetItemsState()
{
    const Items items = selectItems(); // a copy: their handlers may have them collected again
    for (int32_t i = 0; i < std::ssize(items); ++i)
        if (items[i] && items[i]->state() != UISelectItem::disable)
            items[i]->SetState(i == mSelectIndex ? UISelectItem::selected : UISelectItem::normal);
}

void UISelectOneComp::OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const
{
    auto& twin = static_cast<UISelectOneComp&>(copy);
    twin.mSelectIndex = mSelectIndex;
    if (changed || !mSelectItems) // it collects its items itself
        return;
    // The twin's items are numbered and have their states already; with the flag left on, its next
    // SetSelectIndex would make them all normal first.
    twin.changed = false;
    twin.mSelectItems.emplace();
    // An item with no counterpart in the clone leaves an empty place, so those after it keep their
    // index.
    for (const auto& item : *mSelectItems) {
        const auto found = item ? copies.find(item->Id()) : copies.end();
        auto* own = found != copies.end() ? dynamic_cast<UISelectItem*>(found->second) : nullptr;
        twin.mSelectItems->emplace_back(own);
        if (own)
            own->selectItemHandler = {&twin, &UISelectOneComp::SelectHandler};
    }
}

void DescribeSelectOneComp()
{
    using G = UISelectOneComp;
    tessel::Describe<G, tessel::Component>("UISelectOneComp")
        .Data("onSeletItemTriggerHandler", &G::onSeletItemTriggerHandler)
        .Property(
            "selectItems", +[](G& group) { return tessel::SharedList(group.selectItems()); })
        .Property("selectIndex", &G::selectIndex, &G::SetSelectIndex)
        .Method("SelectHandler", &G::SelectHandler)
        .Method("Reset", &G::Reset);
    tessel::DescribeSharedList<tessel::Ref<UISelectItem>>("UISelectItemList"); // counts from 0, as their indexes do
}
