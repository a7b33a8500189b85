// How a list asks its handler for items and gives them back; its count; refreshes.
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int kDeepestHandler = 4;             // a handler that refreshes the list calls itself
constexpr int32_t kMostPositions = 10'000'000; // they take 120 MB
} // namespace

bool UIDynamicScrollView::Prepare()
{
    if (!IsSetUp())
        return false;
    if (std::exchange(m_HasHoles, false)) { // the first unbroken run stays
        mItemList.erase(mItemList.begin(), std::ranges::find_if(mItemList, [](auto& item) { return bool(item); }));
        const auto hole = std::ranges::find_if(mItemList, [](auto& item) { return !item; });
        std::for_each(hole, mItemList.end(), [this](auto& item) { RecycleItemTmp(item.Get()); });
        mItemList.erase(hole, mItemList.end());
    }
    return true;
}

void UIDynamicScrollView::PrepareOrRefuse()
{
    if (!Prepare())
        RefuseCall(*this, mListViewInited ? "its scroll rect, content or viewport is destroyed"
                                          : "it is not set up, InitListView comes first");
}

UIDynamicScrollViewItem* UIDynamicScrollView::NewListViewItem(const std::string& itemPrefabName)
{
    const auto pool = mItemPoolDict.find(itemPrefabName);
    Item* item = pool != mItemPoolDict.end() ? pool->second.GetItem() : nullptr;
    if (!item || !mContainerTrans)
        return nullptr;
    item->GetTransform()->SetParent(mContainerTrans.Get(), false);
    PutAtOrigin(*item->GetTransform());
    item->ParentListView = this;
    if (m_HandlerDepth > 0)
        m_Taken.emplace_back(item);
    return item;
}

UIDynamicScrollViewItem* UIDynamicScrollView::CallHandler(int32_t index)
{
    const size_t takenBefore = m_Taken.size();
    try {
        if (m_HandlerDepth > kDeepestHandler)
            throw std::runtime_error("the handler keeps making the list call it again");
        Item* item = mOnGetItemByIndex(this, index);
        if (item && (item->m_ShownIn || item->m_InPool || !item->CachedRectTransform()))
            throw std::runtime_error("the item is in use, or has no UiTransform: take one with NewListViewItem");
        if (!item && std::any_of(m_Taken.begin() + ptrdiff_t(takenBefore), m_Taken.end(),
                                 [](const auto& taken) { return taken && !taken->m_ShownIn; }))
            throw std::runtime_error("it took an item and did not return it");
        if (index == m_FailedIndex)
            m_FailedIndex = -1;
        return item;
    } catch (...) {
        if (std::exchange(m_FailedIndex, index) != index)
            LogCurrentError(*this, "the handler for item " + std::to_string(index));
        return nullptr;
    }
}

UIDynamicScrollViewItem* UIDynamicScrollView::GetNewItemByIndex(int32_t index)
{
    if (index < 0 || (mItemTotalCount > 0 && index >= mItemTotalCount) || !mOnGetItemByIndex)
        return nullptr;
    const size_t takenBefore = m_Taken.size();
    ++m_HandlerDepth;
    const tessel::Ref<Item> item = CallHandler(index);
    --m_HandlerDepth;
    for (; m_Taken.size() > takenBefore; m_Taken.pop_back())
        if (Item* taken = m_Taken.back().Get(); !item && taken && !taken->m_ShownIn) // else it would lie about for good
            RecycleItemTmp(taken);
    if (item) {
        item->ItemIndex = index;
        item->ItemCreatedCheckFrameCount = mListUpdateCheckFrameCount;
    }
    return item.Get();
}

UIDynamicScrollView::Answer UIDynamicScrollView::Obtain(int32_t index)
{
    auto shown = [this] { return std::pair(mItemList.size(), mItemList.empty() ? 0 : mItemList[0]->ItemIndex); };
    const auto before = shown();
    const int32_t countBefore = mItemTotalCount;
    Item* item = GetNewItemByIndex(index);
    const bool cutOff = mItemTotalCount != countBefore && mItemTotalCount >= 0 && index >= mItemTotalCount;
    if (Prepare() && shown() == before && !cutOff)
        return {item};
    RecycleItemTmp(item);
    return {.m_Overtaken = true};
}

int32_t UIDynamicScrollView::IndexBeside(int32_t index, int32_t by) const
{
    const int64_t sum = int64_t(index) + by;
    return sum == int32_t(sum) ? HandleIndexForLoopScroll(int32_t(sum)) : -1;
}

void UIDynamicScrollView::Show(Item& item, size_t place, double along)
{
    item.m_ShownIn = this;
    mItemList.emplace(mItemList.begin() + ptrdiff_t(place), &item);
    Place(item, along);
    SetItemSize(item);
}

void UIDynamicScrollView::RecycleItemTmp(Item* item)
{
    if (!item)
        return;
    item->m_ShownIn = nullptr;
    if (const auto pool = mItemPoolDict.find(item->ItemPrefabName); pool != mItemPoolDict.end())
        pool->second.RecycleItem(*item);
}

void UIDynamicScrollView::RecycleAllItem()
{
    for (const auto& item : mItemList)
        RecycleItemTmp(item.Get());
    mItemList.clear();
}

void UIDynamicScrollView::ClearAllTmpRecycledItem()
{
    for (size_t i = 0; i < mItemPoolList.size(); ++i) // parked items run their scripts
        mItemPoolList[i]->ClearTmpRecycledItem();
}

void UIDynamicScrollView::SetItemSize(const Item& item)
{
    if (!mSupportScrollBar)
        return;
    mItemPosMgr.SetItemSize(item.ItemIndex, StrideOf(item));
    if (item.ItemIndex >= mLastItemIndex) {
        mLastItemIndex = item.ItemIndex;
        mLastItemPadding = item.Gap();
    }
}

void UIDynamicScrollView::ResizePositions()
{
    if (mItemTotalCount < 0 || mItemTotalCount > kMostPositions)
        mSupportScrollBar = false;
    mItemPosMgr.SetItemMaxCount(mSupportScrollBar ? mItemTotalCount : 0);
}

bool UIDynamicScrollView::MeasureAll() // false: the handler has set another count, or ended the list
{
    const int32_t count = mItemTotalCount;
    for (int32_t index = 1; index < count; ++index) {
        Item* item = GetNewItemByIndex(index);
        RecycleItemTmp(item);
        if (!Prepare() || mItemTotalCount != count)
            return false;
        if (!item) {
            if (m_FailedIndex != index)
                LogFault(*this, "no item " + std::to_string(index) + " to measure: the rest keep the default size");
            break;
        }
        SetItemSize(*item);
    }
    return true;
}

void UIDynamicScrollView::SetListItemCount(int32_t itemCount, bool resetPos)
{
    PrepareOrRefuse();
    if (m_ScrollLoopMode)
        m_LoopModeItemCount = itemCount;
    else if (itemCount >= 0 && itemCount == mItemTotalCount)
        return;
    ClearSnapData();
    mItemTotalCount = m_ScrollLoopMode ? -1 : std::max(itemCount, -1);
    ResizePositions();
    if (mSupportScrollBar && mSetContentSizeInTime && !MeasureAll())
        return;

    mNeedCheckNextMinItem = mNeedCheckNextMaxItem = mItemTotalCount != 0;
    if (mItemTotalCount > 0) // the layout knows the last item by it
        mCurReadyMaxItemIndex = std::min(mCurReadyMaxItemIndex, mItemTotalCount - 1);
    if (mItemTotalCount == 0) {
        mCurReadyMinItemIndex = mCurReadyMaxItemIndex = 0;
        RecycleAllItem();
        UpdateContentSize();
        return ClearAllTmpRecycledItem();
    }
    ForceSnapUpdateCheck();
    if (resetPos || mItemList.empty())
        return MovePanelToItemIndex(0, 0);
    if (mItemTotalCount - 1 < mItemList.back()->ItemIndex)
        return MovePanelToItemIndex(mItemTotalCount - 1, 0);
    UpdateContentSize();
    UpdateAllShownItemsPos();
}

void UIDynamicScrollView::OnItemSizeChanged(int32_t itemIndex)
{
    PrepareOrRefuse();
    const Item* item = GetShownItemByItemIndex(itemIndex);
    if (!item)
        return;
    SetItemSize(*item);
    UpdateContentSize();
    UpdateAllShownItemsPos();
}

void UIDynamicScrollView::RefreshItemByItemIndex(int32_t itemIndex)
{
    PrepareOrRefuse();
    Item* old = GetShownItemByItemIndex(itemIndex);
    if (!old)
        return;
    const int32_t firstIndex = mItemList[0]->ItemIndex, count = ShownItemCount();
    const float firstAlong = AlongOf(*mItemList[0]), along = AlongOf(*old);
    const auto place = size_t(GetIndexInShownItemList(old));
    RecycleItemTmp(old);
    mItemList[place] = nullptr;
    m_HasHoles = true;

    Item* item = GetNewItemByIndex(HandleIndexForLoopScroll(itemIndex));
    if (!IsSetUp() || ShownItemCount() != count || mItemList[place]) // the handler has closed the hole its own way
        return RecycleItemTmp(item);
    if (!item)
        return Refill(firstIndex, count, firstAlong);
    mItemList.erase(mItemList.begin() + ptrdiff_t(place));
    Show(*item, place, along);
    OnItemSizeChanged(item->ItemIndex);
    ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::RefreshAllShownItem()
{
    PrepareOrRefuse();
    if (!mItemList.empty())
        RefreshAllShownItemWithFirstIndex(mItemList[0]->ItemIndex);
}

void UIDynamicScrollView::RefreshAllShownItemWithFirstIndex(int32_t firstItemIndex)
{
    PrepareOrRefuse();
    if (!mItemList.empty())
        Refill(firstItemIndex, ShownItemCount(), AlongOf(*mItemList[0]));
}

void UIDynamicScrollView::Refill(int32_t firstItemIndex, int32_t count, float along)
{
    RecycleAllItem();
    for (int32_t i = 0; i < count; ++i) {
        const Answer answer = Obtain(IndexBeside(firstItemIndex, i));
        if (answer.m_Overtaken)
            return;
        if (!answer.m_Item)
            break;
        Show(*answer.m_Item, mItemList.size(), i == 0 ? along : AlongBehindLast());
    }
    UpdateContentSize();
    UpdateAllShownItemsPos();
    ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::RefreshAllShownItemWithFirstIndexAndPos(int32_t firstItemIndex, tessel::Vec3 pos)
{
    PrepareOrRefuse();
    if (!std::isfinite(m_Direction.Along(pos)))
        RefuseCall(*this, "the position of the first item is not a finite number");
    RecycleAllItem();
    Item* item = Obtain(HandleIndexForLoopScroll(firstItemIndex)).m_Item;
    if (!item)
        return;
    Show(*item, 0, m_Direction.Along(pos));
    UpdateContentSize();
    UpdateAllShownItemsPos();
    UpdateListView(m_Param.mDistanceForRecycle0, m_Param.mDistanceForRecycle1, m_Param.mDistanceForNew0,
                   m_Param.mDistanceForNew1);
    ClearAllTmpRecycledItem();
}
