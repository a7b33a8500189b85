// A list whose rows are made from templates by a handler. Stands in for the recycling list: it keeps a row for every
// index and does not scroll.
#pragma once
#include "engine/core/type.h"
#include "engine/scene/scene_object.h"

class UIDynamicScrollViewItem : public tessel::Component {
public:
    bool IsInitHandlerCalled = false; // by the handler, once it has set the object up
};

struct ItemPrefabConfData {
    tessel::Ref<tessel::SceneObject> mItemPrefab;
};

class UIDynamicScrollView : public tessel::Component {
public:
    using GetItemByIndexHandler = tessel::Delegate<UIDynamicScrollViewItem*(UIDynamicScrollView*, int32_t)>;

    std::vector<ItemPrefabConfData> mItemPrefabDataList;

    void InitListView(int32_t itemTotalCount, const GetItemByIndexHandler& onGetItemByIndex);
    UIDynamicScrollViewItem* NewListViewItem(const std::string& itemPrefabName); // none without such a template
    int32_t ShownItemCount() const { return int32_t(mItemList.size()); }
    UIDynamicScrollViewItem* GetShownItemByIndex(int32_t index) const; // none outside the list

private:
    std::vector<tessel::Ref<UIDynamicScrollViewItem>> mItemList;
};

void DescribeDynamicScrollView();
