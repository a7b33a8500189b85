// Where every item of a list starts, although only a few exist. Sizes include the gap and lie in groups of 100, so that
// a new size makes only the sums behind it stale. The sums are doubles: floats would drift apart over a long list.
#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

class UIDynamicScrollViewItemSizeGroup {
public:
    static constexpr int32_t kCapacity = 100;

    explicit UIDynamicScrollViewItemSizeGroup(float itemDefaultSize);
    void SetItemCount(int32_t count);                         // items out of use keep their sizes
    double SetItemSize(int32_t index, float size, float gap); // the change
    int32_t LastMeasured() const;                             // -1: none
    float GapOf(int32_t index) const { return m_Gaps[size_t(index)]; }
    double GetItemStartPos(int32_t index) const { return mItemStartPosArray[size_t(index)]; }
    int32_t GetItemIndexByPos(double pos) const; // -1: none covers it
    void UpdateAllItemStartPos();

    double mGroupSize = 0, mGroupStartPos = 0, mGroupEndPos = 0;

private:
    void RecalcGroupSize();

    std::array<float, kCapacity> mItemSizeArray, m_Gaps; // no number: never measured
    std::array<double, kCapacity> mItemStartPosArray{};  // from the group's start
    int32_t mItemCount = kCapacity;
    int32_t mDirtyBeginIndex = 0;
    bool m_IsMeasured = false; // any of its items
};

class UIDynamicScrollViewItemPosMgr {
public:
    static constexpr int32_t mItemMaxCountPerGroup = UIDynamicScrollViewItemSizeGroup::kCapacity;
    struct IndexAndPos {
        int32_t m_Index = 0;
        double m_Pos = 0;
    };

    explicit UIDynamicScrollViewItemPosMgr(float itemDefaultSize = 20) : mItemDefaultSize(itemDefaultSize) {}

    void SetItemMaxCount(int32_t maxCount);
    void SetItemSize(int32_t itemIndex, float size, float gap = 0); // an index outside the list is ignored
    double GetItemPos(int32_t itemIndex);                           // 0 outside the list
    IndexAndPos GetItemIndexAndPosAtGivenPos(double pos);           // 0 and 0 outside the list
    double TotalSize() const { return mTotalSize; }
    double SizeWithoutLastGap() const { return mTotalSize > 0 ? std::max(mTotalSize - mLastItemPadding, 0.0) : 0; }
    void Update(bool updateAll); // all stale groups, or two

private:
    void FindLastMeasured();
    bool Has(int32_t itemIndex) const { return itemIndex >= 0 && itemIndex < m_ItemCount; }
    void UpdateBefore(size_t endGroup);

    std::vector<UIDynamicScrollViewItemSizeGroup> mItemSizeGroupList;
    size_t mDirtyBeginIndex = 0; // the first stale group
    double mTotalSize = 0;
    float mItemDefaultSize; // of an item that was never measured
    int32_t m_ItemCount = 0;
    int32_t mLastItemIndex = -1; // the highest measured one
    float mLastItemPadding = 0;
};
