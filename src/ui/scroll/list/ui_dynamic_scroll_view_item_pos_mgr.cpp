#include "src/ui/scroll/list/ui_dynamic_scroll_view_item_pos_mgr.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace {

// Which of `count` ranges in a row holds `pos`, or -1. Both ends are inside: on a boundary the one probed first wins.
template <class RangeAt>
int32_t FindRange(int32_t count, double pos, RangeAt rangeAt)
{
    for (int32_t low = 0, high = count - 1; low <= high;) {
        const int32_t middle = (low + high) / 2;
        const auto [start, end] = rangeAt(size_t(middle));
        if (start <= pos && pos <= end)
            return middle;
        if (pos > end)
            low = middle + 1;
        else
            high = middle - 1;
    }
    return -1;
}

} // namespace

UIDynamicScrollViewItemSizeGroup::UIDynamicScrollViewItemSizeGroup(float itemDefaultSize)
{
    mItemSizeArray.fill(itemDefaultSize);
    m_Gaps.fill(NAN);
    RecalcGroupSize();
}

void UIDynamicScrollViewItemSizeGroup::SetItemCount(int32_t count)
{
    if (std::exchange(mItemCount, count) != count)
        RecalcGroupSize();
}

void UIDynamicScrollViewItemSizeGroup::RecalcGroupSize()
{
    mGroupSize = std::accumulate(mItemSizeArray.begin(), mItemSizeArray.begin() + mItemCount, 0.0);
}

double UIDynamicScrollViewItemSizeGroup::SetItemSize(int32_t index, float size, float gap)
{
    m_Gaps[size_t(index)] = gap;
    m_IsMeasured = true;
    const double change = double(size) - std::exchange(mItemSizeArray[size_t(index)], size);
    if (change != 0)
        mDirtyBeginIndex = std::min(mDirtyBeginIndex, index);
    mGroupSize += change;
    return change;
}

int32_t UIDynamicScrollViewItemSizeGroup::LastMeasured() const
{
    int32_t index = m_IsMeasured ? mItemCount - 1 : -1;
    while (index >= 0 && std::isnan(GapOf(index)))
        --index;
    return index;
}

void UIDynamicScrollViewItemSizeGroup::UpdateAllItemStartPos()
{
    for (auto i = size_t(std::max(mDirtyBeginIndex, 1)); i < size_t(mItemCount); ++i)
        mItemStartPosArray[i] = mItemStartPosArray[i - 1] + mItemSizeArray[i - 1];
    mDirtyBeginIndex = mItemCount;
}

int32_t UIDynamicScrollViewItemSizeGroup::GetItemIndexByPos(double pos) const
{
    return FindRange(mItemCount, pos, [&](size_t i) {
        return std::pair(mItemStartPosArray[i], mItemStartPosArray[i] + mItemSizeArray[i]);
    });
}

void UIDynamicScrollViewItemPosMgr::SetItemMaxCount(int32_t maxCount)
{
    m_ItemCount = maxCount;
    mDirtyBeginIndex = 0;
    mTotalSize = 0;
    mItemSizeGroupList.resize((size_t(maxCount) + mItemMaxCountPerGroup - 1) / mItemMaxCountPerGroup,
                              UIDynamicScrollViewItemSizeGroup(mItemDefaultSize));
    int32_t left = maxCount;
    for (auto& group : mItemSizeGroupList) {
        group.SetItemCount(std::min(left, mItemMaxCountPerGroup));
        mTotalSize += group.mGroupSize;
        left -= mItemMaxCountPerGroup;
    }
    FindLastMeasured(); // the one before may be gone
}

void UIDynamicScrollViewItemPosMgr::FindLastMeasured()
{
    mLastItemIndex = -1;
    mLastItemPadding = 0;
    for (size_t at = mItemSizeGroupList.size(); at > 0 && mLastItemIndex < 0; --at)
        if (const int32_t index = mItemSizeGroupList[at - 1].LastMeasured(); index >= 0) {
            mLastItemIndex = int32_t(at - 1) * mItemMaxCountPerGroup + index;
            mLastItemPadding = mItemSizeGroupList[at - 1].GapOf(index);
        }
}

void UIDynamicScrollViewItemPosMgr::SetItemSize(int32_t itemIndex, float size, float gap)
{
    if (!Has(itemIndex))
        return;
    const auto group = size_t(itemIndex / mItemMaxCountPerGroup);
    const double change = mItemSizeGroupList[group].SetItemSize(itemIndex % mItemMaxCountPerGroup, size, gap);
    if (change != 0)
        mDirtyBeginIndex = std::min(mDirtyBeginIndex, group);
    mTotalSize += change;
    if (itemIndex >= mLastItemIndex) {
        mLastItemIndex = itemIndex;
        mLastItemPadding = gap;
    }
}

void UIDynamicScrollViewItemPosMgr::Update(bool updateAll)
{
    UpdateBefore(updateAll ? mItemSizeGroupList.size() : mDirtyBeginIndex + 2);
}

void UIDynamicScrollViewItemPosMgr::UpdateBefore(size_t endGroup)
{
    for (; mDirtyBeginIndex < std::min(endGroup, mItemSizeGroupList.size()); ++mDirtyBeginIndex) {
        auto& group = mItemSizeGroupList[mDirtyBeginIndex];
        group.UpdateAllItemStartPos();
        group.mGroupStartPos = mDirtyBeginIndex == 0 ? 0 : mItemSizeGroupList[mDirtyBeginIndex - 1].mGroupEndPos;
        group.mGroupEndPos = group.mGroupStartPos + group.mGroupSize;
    }
}

double UIDynamicScrollViewItemPosMgr::GetItemPos(int32_t itemIndex)
{
    if (!Has(itemIndex))
        return 0;
    const auto at = size_t(itemIndex / mItemMaxCountPerGroup);
    UpdateBefore(at + 1); // the groups behind it can wait: a long list scrolls as cheaply as a short one
    const auto& group = mItemSizeGroupList[at];
    return group.mGroupStartPos + group.GetItemStartPos(itemIndex % mItemMaxCountPerGroup);
}

UIDynamicScrollViewItemPosMgr::IndexAndPos UIDynamicScrollViewItemPosMgr::GetItemIndexAndPosAtGivenPos(double pos)
{
    Update(true);
    const int32_t at = FindRange(int32_t(mItemSizeGroupList.size()), pos, [&](size_t i) {
        return std::pair(mItemSizeGroupList[i].mGroupStartPos, mItemSizeGroupList[i].mGroupEndPos);
    });
    if (at < 0)
        return {};
    const auto& group = mItemSizeGroupList[size_t(at)];
    const int32_t item = group.GetItemIndexByPos(pos - group.mGroupStartPos);
    if (item < 0)
        return {};
    return {at * mItemMaxCountPerGroup + item, group.mGroupStartPos + group.GetItemStartPos(item)};
}
