// The item objects of one template. Those given back stay active until the list's step ends, so that one that is wanted
// again at once is not switched off and on. An index that is asked for anew keeps its object, with what the player
// types or presses there.
#pragma once
#include "src/ui/scroll/list/ui_dynamic_scroll_view_item.h"

struct ItemPrefabConfData {
    tessel::Ref<tessel::SceneObject> mItemPrefab;
    float mPadding = 0; // the gap behind each item
    int32_t mInitCreateCount = 0;
    float mStartPosOffset = 0; // their place across the list
};

class ItemPool {
public:
    // The template has a rectangle and an item component; it is hidden.
    void Init(const ItemPrefabConfData& entry, tessel::Transform* parent);
    // For this index of the list, or -1. None when a new one is needed and the template is gone.
    UIDynamicScrollViewItem* GetItem(int32_t index);
    void RecycleItem(UIDynamicScrollViewItem& item);
    void ClearTmpRecycledItem();
    void DestroyAllItem(); // those that it holds, at once

private:
    using Items = std::vector<tessel::Ref<UIDynamicScrollViewItem>>;
    UIDynamicScrollViewItem* CreateItem() const;
    void Park(UIDynamicScrollViewItem& item);

    inline static uint32_t mCurItemIdCount = 0;
    ItemPrefabConfData m_Entry;
    std::string mPrefabName;
    tessel::Ref<tessel::Transform> mItemParent;
    Items mTmpPooledItemList, mPooledItemList;
};

void PutAtOrigin(tessel::Transform& item); // unscaled and not turned
void DescribeItemPrefabConfData();
