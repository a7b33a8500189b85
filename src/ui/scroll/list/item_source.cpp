/*
 * Turns an index into a filled item. GetNewItemByIndex calls the list's handler through
 * CallHandler, the handler takes an object with NewListViewItem, and that draws on the pool of the
 * named template. m_Taken records what running handlers took, so that whatever they do not hand
 * over goes back to its pool. Handlers may nest, so the asked index and the depth are kept per
 * call.
 */
#include "src/ui/scroll/list/item_source.h"

#include "engine/core/name_hints.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>

namespace {
constexpr int kDeepestHandler = 4; // a handler that refreshes the list calls itself
} // namespace

ItemPool* ItemSource::FindPool(const std::string& prefabName)
{
    const auto pool = mItemPoolDict.find(prefabName);
    return pool != mItemPoolDict.end() ? &pool->second : nullptr;
}

void ItemSource::AddPool(const ItemPrefabConfData& entry, tessel::Transform* parent)
{
    // The list points into the map, which works because a std::map does not move its elements when
    // others are added.
    mItemPoolList.push_back(&mItemPoolDict[entry.mItemPrefab->GetName()]);
    mItemPoolList.back()->Init(entry, parent);
}

void ItemSource::TellNoTemplate(const std::string& prefabName) const
{
    std::vector<std::string> names;
    for (auto& [name, pool] : mItemPoolDict)
        names.push_back(name);
    WarnOfFault(m_List,
                "it has no template \"" + prefabName + "\" for an item" +
                    (names.empty() ? ": its mItemPrefabDataList is empty" : tessel::WhatThereIs(prefabName, names)));
}

UIDynamicScrollViewItem* ItemSource::NewListViewItem(const std::string& itemPrefabName)
{
    ItemPool* pool = FindPool(itemPrefabName);
    if (!pool)
        TellNoTemplate(itemPrefabName);
    Item* item = pool ? pool->GetItem(m_AskedIndex) : nullptr;
    if (!item || !m_List.ContainerTrans())
        return nullptr;
    item->GetTransform()->SetParent(m_List.ContainerTrans(), false);
    AnchorAtStart(*item->CachedRectTransform(), m_List.Direction()); // its template may serve lists of other directions
    PutAtOrigin(*item->GetTransform());
    item->ParentListView = &m_List;
    // Outside a handler nobody would sort out the record, so the item is left to the caller.
    if (m_HandlerDepth > 0)
        m_Taken.emplace_back(item);
    return item;
}

UIDynamicScrollViewItem* ItemSource::CallHandler(int32_t index)
{
    const size_t takenBefore = m_Taken.size();
    try {
        // The depth is already raised for this call: four nested calls run, and the fifth is
        // refused.
        if (m_HandlerDepth > kDeepestHandler)
            throw std::runtime_error("the handler keeps making the list call it again");
        Item* item = mOnGetItemByIndex(&m_List, index);
        if (item && (item->m_ShownIn || item->m_InPool || !item->CachedRectTransform()))
            throw std::runtime_error("the item is in use, or has no UiTransform: take one with NewListViewItem");
        // Only items taken since this call began count; those of an outer handler are still being
        // filled.
        if (!item && std::any_of(m_Taken.begin() + ptrdiff_t(takenBefore), m_Taken.end(),
                                 [](const auto& taken) { return taken && !taken->m_ShownIn; }))
            throw std::runtime_error("it took an item and did not return it");
        if (index == m_FailedIndex)
            m_FailedIndex = -1;
        return item;
    } catch (...) {
        // If item 7 fails in frame after frame, it is logged once. Only one index is remembered,
        // so a failure of item 8 in between makes the next one of item 7 appear again.
        if (std::exchange(m_FailedIndex, index) != index)
            LogCurrentError(m_List, "the handler for item " + std::to_string(index));
        return nullptr;
    }
}

UIDynamicScrollViewItem* ItemSource::GetNewItemByIndex(int32_t index)
{
    if (index < 0 || (mItemTotalCount > 0 && index >= mItemTotalCount) || !mOnGetItemByIndex)
        return nullptr;
    const size_t takenBefore = m_Taken.size();
    const int32_t outer = std::exchange(m_AskedIndex, index);
    ++m_HandlerDepth;
    const tessel::Ref<Item> item = CallHandler(index);
    --m_HandlerDepth;
    // After a nested request for item 5, the outer handler for item 3 goes on taking objects for
    // 3.
    m_AskedIndex = outer;
    for (; m_Taken.size() > takenBefore; m_Taken.pop_back())
        if (Item* taken = m_Taken.back().Get(); taken && taken != item && !taken->m_ShownIn) // it would lie in view
            RecycleItemTmp(taken);
    if (item) {
        item->ItemIndex = index;
        item->ItemCreatedCheckFrameCount = mListUpdateCheckFrameCount;
    }
    return item.Get();
}

void ItemSource::RecycleItemTmp(Item* item)
{
    if (ItemPool* pool = item ? FindPool(item->ItemPrefabName) : nullptr)
        pool->RecycleItem(*item);
}

void ItemSource::ClearAllTmpRecycledItem()
{
    // Counts by index because a script that adds a pool may make the vector reallocate, which
    // would invalidate an iterator.
    for (size_t i = 0; i < mItemPoolList.size(); ++i) // parked items run their scripts
        mItemPoolList[i]->ClearTmpRecycledItem();
}

void ItemSource::AskBeyondEnds()
{
    m_Low.m_AskBeyond = m_High.m_AskBeyond = mItemTotalCount != 0;
    // If 50 was the highest known index and the new count is 20, it becomes 19. Without an end,
    // only the asking starts again.
    if (mItemTotalCount == 0)
        m_Low.m_Index = m_High.m_Index = 0;
    else if (mItemTotalCount > 0) // the layout knows the last item by it
        m_High.m_Index = std::min(m_High.m_Index, mItemTotalCount - 1);
}
