/*
 * Lends out the item objects cloned from one template and takes them back in two stages.
 * RecycleItem puts an item on a temporary list, still active; ClearTmpRecycledItem later switches
 * off what is left there and moves it to the pooled list. GetItem looks through the temporary
 * list, then the pooled one, and clones only when both are empty. Init has to come before, as it
 * sets the template and the parent.
 */
#include "src/ui/scroll/list/item_pool.h"

#include "engine/scene/scene_object.h"

#include <algorithm>
#include <limits>

// Switching an object on or off runs its scripts, which may call the list or destroy items: the lists are right before
// every switch.

namespace {
using Items = std::vector<tessel::Ref<UIDynamicScrollViewItem>>;

// The one that showed the index, or else the one that showed the farthest: those beside it may be asked for next.
tessel::Ref<UIDynamicScrollViewItem> TakeFor(int32_t index, Items& items)
{
    // Items destroyed while they were held are null by now, and the comparison below would follow
    // them.
    std::erase(items, nullptr);
    const auto fitness = [index](const auto& item) {
        // In 64 bits the difference of two indices cannot overflow.
        const int64_t way = std::abs(int64_t(item->ItemIndex) - index);
        return way == 0 ? std::numeric_limits<int64_t>::max() : way;
    };
    // For index 6, among items that showed 5, 9 and 1, the ways are 1, 3 and 5, so the one from 1
    // is taken. Going backwards, equals are decided for the one given back last.
    const auto best = std::max_element(items.rbegin(), items.rend(),
                                       [&](const auto& a, const auto& b) { return fitness(a) < fitness(b); });
    if (best == items.rend())
        return nullptr;
    const auto item = *best;
    // A reverse iterator's base is one element further on, hence the step before it.
    items.erase(std::next(best).base());
    return item;
}
} // namespace

void PutAtOrigin(tessel::Transform& item)
{
    item.SetLocalScale(tessel::Vec3(1));
    item.SetLocalPosition(tessel::Vec3(0));
    item.SetLocalRotation(tessel::Quat(1, 0, 0, 0));
}

void ItemPool::Init(const ItemPrefabConfData& entry, tessel::Transform* parent)
{
    m_Entry = entry;
    mPrefabName = entry.mItemPrefab->GetName();
    mItemParent = parent;
    // The template is off before it is cloned, so CreateItem can fill in a clone's fields before
    // switching it on.
    entry.mItemPrefab->SetActive(false);
    for (int32_t i = 0; i < m_Entry.mInitCreateCount; ++i)
        if (UIDynamicScrollViewItem* item = CreateItem())
            Park(*item);
}

UIDynamicScrollViewItem* ItemPool::CreateItem() const
{
    if (!m_Entry.mItemPrefab || !mItemParent || !m_Entry.mItemPrefab->Get<UIDynamicScrollViewItem>())
        return nullptr;
    // Held by references, because switching the object on runs scripts that may destroy it.
    const tessel::Ref<tessel::SceneObject> object = tessel::Clone(*m_Entry.mItemPrefab, mItemParent.Get());
    const tessel::Ref<UIDynamicScrollViewItem> item = object ? object->Get<UIDynamicScrollViewItem>() : nullptr;
    if (!item)
        return nullptr;
    PutAtOrigin(*object->GetTransform());
    item->ItemPrefabName = mPrefabName;
    item->StartPosOffset = m_Entry.mStartPosOffset;
    object->SetActive(true);
    return item.Get();
}

void ItemPool::Park(UIDynamicScrollViewItem& item)
{
    // The flag and the list are set before the switch, so a script that it runs finds the item
    // already in the pool.
    item.m_InPool = true;
    mPooledItemList.emplace_back(&item);
    item.GetOwner()->SetActive(false);
}

UIDynamicScrollViewItem* ItemPool::GetItem(int32_t index)
{
    // The number is drawn before any script can run, so a nested call gets another one. The
    // counter is shared by all pools, and a call that finds no item uses a number up too.
    const auto id = int32_t(++mCurItemIdCount);
    auto item = TakeFor(index, mTmpPooledItemList);
    if (!item)
        item = TakeFor(index, mPooledItemList);
    if (!item)
        item = CreateItem();
    if (!item)
        return nullptr;
    // The item is complete, and no longer marked as pooled, before its scripts run.
    item->m_InPool = false;
    item->Padding = m_Entry.mPadding;
    item->ItemId = id;
    item->GetOwner()->SetActive(true);
    return item.Get();
}

void ItemPool::RecycleItem(UIDynamicScrollViewItem& item)
{
    // Giving an item back twice has no effect: the flag is already set, and it enters the list
    // once.
    if (!std::exchange(item.m_InPool, true))
        mTmpPooledItemList.emplace_back(&item);
}

void ItemPool::ClearTmpRecycledItem()
{
    // Parking runs scripts that may give back more items. An index survives the growing of the
    // list, and the size is read anew each time. Each slot is emptied first, so that an item is
    // not on both lists.
    for (size_t i = 0; i < mTmpPooledItemList.size(); ++i)
        if (const auto item = std::exchange(mTmpPooledItemList[i], nullptr))
            Park(*item);
    std::erase(mTmpPooledItemList, nullptr);
}

void ItemPool::DestroyAllItem()
{
    // Moves the items given back to the pooled list, so they are destroyed too. That list is
    // emptied before the loop, because destroying may reach the pool again.
    ClearTmpRecycledItem();
    for (const auto& item : std::exchange(mPooledItemList, {}))
        if (item)
            tessel::DestroyNow(item->GetOwner());
}

void DescribeItemPrefabConfData()
{
    tessel::Describe<ItemPrefabConfData>("ItemPrefabConfData")
        .Data("mItemPrefab", &ItemPrefabConfData::mItemPrefab)
        .Data("mPadding", &ItemPrefabConfData::mPadding)
        .Data("mInitCreateCount", &ItemPrefabConfData::mInitCreateCount)
        .Data("mStartPosOffset", &ItemPrefabConfData::mStartPosOffset);
    tessel::DescribeSharedList<tessel::SharedRecord<ItemPrefabConfData>>("ItemPrefabConfDataList");
}
