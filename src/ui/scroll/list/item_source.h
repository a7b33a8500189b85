// Where the items of a list come from: for an index the list's handler takes an object from a template's pool and fills
// it. The handler is a script, which may change the list, end it, or fail.
#pragma once
#include "src/ui/scroll/list/item_pool.h"

#include <map>

class ItemSource {
public:
    using Item = UIDynamicScrollViewItem;
    using Handler = tessel::Delegate<Item*(UIDynamicScrollView*, int32_t)>;

    explicit ItemSource(UIDynamicScrollView& list) : m_List(list) {}
    void SetHandler(Handler handler) { mOnGetItemByIndex = std::move(handler); }
    ItemPool* FindPool(const std::string& prefabName);
    void AddPool(const ItemPrefabConfData& entry, tessel::Transform* parent);
    void TellNoTemplate(const std::string& prefabName) const; // with the names that there are

    Item* NewListViewItem(const std::string& itemPrefabName); // none without such a template
    Item* GetNewItemByIndex(int32_t index);                   // none where the list ends, and when the handler fails
    bool HasFailedFor(int32_t index) const { return m_FailedIndex == index; }
    void RecycleItemTmp(Item* item); // it stays active until the next one is called
    void ClearAllTmpRecycledItem();

    // An update pass does not give back the items that it got.
    void BeginPass() { mListUpdateCheckFrameCount = int32_t(uint32_t(mListUpdateCheckFrameCount) + 1); }
    bool IsOfThisPass(const Item& item) const { return item.ItemCreatedCheckFrameCount == mListUpdateCheckFrameCount; }

    int32_t mItemTotalCount = 0; // -1: no end
    // How far the handler is known to have items, towards each end, and whether to ask it for more.
    struct Known {
        int32_t m_Index = 0;
        bool m_AskBeyond = true;
    };
    Known m_Low, m_High;
    void AskBeyondEnds(); // after a new count

private:
    Item* CallHandler(int32_t index);

    UIDynamicScrollView& m_List;
    Handler mOnGetItemByIndex;
    std::map<std::string, ItemPool> mItemPoolDict;
    std::vector<ItemPool*> mItemPoolList; // in the order of their making
    int32_t mListUpdateCheckFrameCount = 0;
    int m_HandlerDepth = 0;                 // calls of the handler that are running
    int32_t m_AskedIndex = -1;              // of the latest one
    std::vector<tessel::Ref<Item>> m_Taken; // by them
    int32_t m_FailedIndex = -1;             // asked for again and again, it is reported once
};
