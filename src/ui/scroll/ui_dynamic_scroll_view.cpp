/*
 * Builds a list of rows by asking a handler for each index in turn, and gives them out again by
 * their place in the list. A handler can make its row with NewListViewItem, which clones a
 * template under this view and switches the clone on.
 */
#include "src/ui/scroll/ui_dynamic_scroll_view.h"

void UIDynamicScrollView::InitListView(int32_t itemTotalCount, const GetItemByIndexHandler& onGetItemByIndex)
{
    for (int32_t i = 0; i < itemTotalCount; ++i)
        if (UIDynamicScrollViewItem* item = onGetItemByIndex(this, i))
            mItemList.emplace_back(item);
}

UIDynamicScrollViewItem* UIDynamicScrollView::NewListViewItem(const std::string& itemPrefabName)
{
    // The first template with this name wins, and entries without an object are passed over.
    for (const ItemPrefabConfData& data : mItemPrefabDataList)
        if (data.mItemPrefab && data.mItemPrefab->GetName() == itemPrefabName) {
            tessel::SceneObject* item = tessel::Clone(*data.mItemPrefab.Get(), GetTransform());
            item->SetActive(true);
            return item->Get<UIDynamicScrollViewItem>();
        }
    return nullptr;
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetShownItemByIndex(int32_t index) const
{
    // Both bounds are checked before the cast, which would turn a negative index into a huge one.
    return index >= 0 && index < ShownItemCount() ? mItemList[size_t(index)].Get() : nullptr;
}

void DescribeDynamicScrollView()
{
    tessel::Describe<UIDynamicScrollViewItem, tessel::Component>("UIDynamicScrollViewItem");
    tessel::Describe<ItemPrefabConfData>("ItemPrefabConfData").Data("mItemPrefab", &ItemPrefabConfData::mItemPrefab);
    tessel::Describe<UIDynamicScrollView, tessel::Component>("UIDynamicScrollView")
        .Data("mItemPrefabDataList", &UIDynamicScrollView::mItemPrefabDataList);
}
