// How a list keeps its viewport covered, where its items stand, and how it jumps to one of them.
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include "engine/scene/time.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>

using tessel::Vec2;
using tessel::Vec3;

namespace {
constexpr int kStepLimit = 9999;   // of a pass
constexpr int kMostCrowded = 1000; // shown items with less than a unit of the viewport each: they would never fill it
constexpr float kMoveSlack = 100;  // between making and giving back, while jumping
} // namespace

// Snapping comes before the pass, so that UpdateListView covers what the snap has just uncovered.
// The container's position is stored last: UpdateAllShownItemsPos takes the way since then as one
// frame's movement.
void UIDynamicScrollView::OnFrame()
{
    if (!Prepare())
        return;
    const int axis = m_Direction.m_Axis;
    // The flag goes down whether or not the speed is given back. A speed that has stopped or
    // turned round in the meantime makes the product zero or negative and is left alone.
    if (std::exchange(mNeedAdjustVec, false) && mScrollRect->GetVelocity()[axis] * mAdjustedVec[axis] > 0)
        mScrollRect->SetVelocity(mAdjustedVec);
    if (mSupportScrollBar)
        mItemPosMgr.Update(false);
    ReadViewPort(); // not only a notch changes its size
    UpdateSnapMove(false);
    // Asked anew after the snap, whose notifications may have changed or ended the list.
    if (IsSetUp())
        UpdateListView(m_Param.mDistanceForRecycle0, m_Param.mDistanceForRecycle1, m_Param.mDistanceForNew0,
                       m_Param.mDistanceForNew1);
    ClearAllTmpRecycledItem();
    if (IsSetUp())
        mLastFrameContainerPos = mContainerTrans->GetLocalPosition();
}

void UIDynamicScrollView::UpdateListView(float distanceForRecycle0, float distanceForRecycle1, float distanceForNew0,
                                         float distanceForNew1)
{
    PrepareOrRefuse();
    // The detour over uint32_t lets the counter wrap, where a signed addition would be undefined.
    // RecycleAt compares items with this number.
    mListUpdateCheckFrameCount = int32_t(uint32_t(mListUpdateCheckFrameCount) + 1);
    const Margins margins{distanceForRecycle0, distanceForRecycle1, distanceForNew0, distanceForNew1};
    for (int step = 1; step < kStepLimit && !IsCrowded(); ++step)
        if (!UpdateStep(margins))
            return;
    tessel::Log::Error(
        (IsVertList() ? "UpdateListView Vertical while loop " : "UpdateListView  Horizontal while loop ") +
        std::to_string(kStepLimit) + " times! something is wrong!");
}

bool UIDynamicScrollView::IsCrowded() const
{
    if (ShownItemCount() <= kMostCrowded)
        return false;
    const float taken = SpanInViewPort(*mItemList.back()).m_End - SpanInViewPort(*mItemList.front()).m_Start;
    // Turned round so that a span that is not a number counts as crowded too. 1001 items over 900
    // units are crowded, over 1001 they are not.
    return !(taken >= float(ShownItemCount()));
}

bool UIDynamicScrollView::UpdateStep(const Margins& margins) // one item goes or comes; false: none did
{
    if (mItemTotalCount == 0) {
        RecycleAllItem();
        return false;
    }
    if (mItemList.empty())
        return StartList();
    const ListSpan first = SpanInViewPort(*mItemList.front()), last = SpanInViewPort(*mItemList.back());
    if (m_ViewPortSpan.m_Start - first.m_End > margins.m_Recycle0 && RecycleAt(0))
        return true;
    if (last.m_Start - m_ViewPortSpan.m_End > margins.m_Recycle1 && RecycleAt(mItemList.size() - 1))
        return true;
    // An overtaken answer without an item ends the pass here; a plain lack of an item leaves the
    // low end to be tried.
    if (last.m_End - m_ViewPortSpan.m_End < margins.m_New1)
        if (const Answer answer = AddAtHighEnd(); answer.m_Item || answer.m_Overtaken)
            return answer.m_Item;
    return m_ViewPortSpan.m_Start - first.m_Start < margins.m_New0 && AddAtLowEnd().m_Item;
}

bool UIDynamicScrollView::StartList()
{
    UIDynamicScrollViewItemPosMgr::IndexAndPos start{0, std::max(Scrolled(), 0.0f)};
    // The position manager answers a position beyond its total with index 0, hence the small step
    // back: of a total of 7400 and a scroll of 9000, 7399.999 remains, which lies in the last
    // item.
    if (mSupportScrollBar) // thrown past its end, it begins at the last item, and does not walk there from the first
        start = mItemPosMgr.GetItemIndexAndPosAtGivenPos(std::min(start.m_Pos, mItemPosMgr.TotalSize() - 0.001));
    Item* item = Obtain(HandleIndexForLoopScroll(start.m_Index)).m_Item;
    if (!item)
        return false;
    Show(*item, 0, start.m_Pos);
    UpdateContentSize();
    return true;
}

bool UIDynamicScrollView::RecycleAt(size_t place)
{
    // An item of the current pass stays, or a pass could make and give back the same one until its
    // limit.
    if (mIsDraging || mItemList[place]->ItemCreatedCheckFrameCount == mListUpdateCheckFrameCount)
        return false;
    RecycleItemTmp(mItemList[place].Get());
    mItemList.erase(mItemList.begin() + ptrdiff_t(place));
    if (!mSupportScrollBar) {
        UpdateContentSize();
        CheckIfNeedUpdataItemPos();
    }
    return true;
}

// mCurReadyMaxItemIndex is the highest index known to have an item, and mNeedCheckNextMaxItem
// permits a question beyond it. With items up to 9 and none for 10, the maximum is 9 and the flag
// falls, so later passes do not ask the handler for 10 again.
UIDynamicScrollView::Answer UIDynamicScrollView::AddAtHighEnd()
{
    const int32_t last = mItemList.back()->ItemIndex, next = IndexBeside(last, 1);
    if (last > mCurReadyMaxItemIndex) {
        mCurReadyMaxItemIndex = last;
        mNeedCheckNextMaxItem = true;
    }
    if (next > mCurReadyMaxItemIndex && !mNeedCheckNextMaxItem)
        return {};
    const Answer answer = Obtain(next);
    if (answer.m_Item) {
        Show(*answer.m_Item, mItemList.size(), AlongBehindLast());
        UpdateContentSize();
        CheckIfNeedUpdataItemPos();
        mCurReadyMaxItemIndex = std::max(mCurReadyMaxItemIndex, next);
    } else if (!answer.m_Overtaken) {
        if (mArrangeType != ListItemArrangeType::BottomToTop) // that one goes on asking for an index that it once got
            mCurReadyMaxItemIndex = last;
        mNeedCheckNextMaxItem = false;
        CheckIfNeedUpdataItemPos();
    }
    return answer;
}

UIDynamicScrollView::Answer UIDynamicScrollView::AddAtLowEnd()
{
    const int32_t first = mItemList.front()->ItemIndex, previous = IndexBeside(first, -1);
    if (first < mCurReadyMinItemIndex) {
        mCurReadyMinItemIndex = first;
        mNeedCheckNextMinItem = true;
    }
    if (previous < mCurReadyMinItemIndex && !mNeedCheckNextMinItem)
        return {};
    const Answer answer = Obtain(previous);
    if (answer.m_Item) {
        // The new item ends where the front one starts, gap included: with the front at 740 and a
        // stride of 74 it goes to 666. A result below zero makes CheckIfNeedUpdataItemPos lay all
        // items out.
        Show(*answer.m_Item, 0, double(AlongOf(*mItemList.front())) - StrideOf(*answer.m_Item));
        UpdateContentSize();
        CheckIfNeedUpdataItemPos();
        mCurReadyMinItemIndex = std::min(mCurReadyMinItemIndex, previous);
    } else if (!answer.m_Overtaken) {
        if (mArrangeType != ListItemArrangeType::BottomToTop)
            mCurReadyMinItemIndex = first;
        mNeedCheckNextMinItem = false;
    }
    return answer;
}

void UIDynamicScrollView::Place(Item& item, double along) const
{
    Vec3 position(0);
    position[m_Direction.m_Axis] = m_Direction.m_Sign * float(along);
    position[1 - m_Direction.m_Axis] = std::isfinite(item.StartPosOffset) ? item.StartPosOffset : 0;
    item.GetTransform()->SetLocalPosition(position);
}

void UIDynamicScrollView::SetScrolled(float distance) const
{
    if (!std::isfinite(distance))
        return;
    Vec3 position = mContainerTrans->GetLocalPosition();
    position[m_Direction.m_Axis] = -m_Direction.m_Sign * distance;
    mContainerTrans->SetLocalPosition(position);
}

float UIDynamicScrollView::GetContentPanelSize() const
{
    // The gap behind the last item does not count: 1000 rows of 70 with gaps of 4 give 73996. With
    // a bar the manager's total is used, which includes items that are not shown.
    if (mSupportScrollBar)
        return mItemPosMgr.TotalSize() > 0 ? float(std::max(mItemPosMgr.TotalSize() - mLastItemPadding, 0.0)) : 0;
    double size = mItemList.empty() ? 0 : -mItemList.back()->Gap();
    for (const auto& item : mItemList)
        size += StrideOf(*item);
    return float(size);
}

void UIDynamicScrollView::UpdateContentSize()
{
    mContainerTrans->SetSize(m_Direction.m_Axis, GetContentPanelSize());
}

// New items are put beside their neighbours, while the content's size counts guesses for those never seen: at an end of
// the list the two must meet again.
void UIDynamicScrollView::CheckIfNeedUpdataItemPos()
{
    if (mItemList.empty())
        return;
    const Item &first = *mItemList.front(), &last = *mItemList.back();
    const float start = AlongOf(first), end = AlongOf(last) + SizeOf(last), size = GetContentPanelSize();
    // An item at an end of the known indices has to stand exactly at that end of the content; one
    // further in only has to lie within it.
    if (start < 0 || (first.ItemIndex == mCurReadyMinItemIndex && start != 0) || end > size ||
        (last.ItemIndex == mCurReadyMaxItemIndex && end != size))
        UpdateAllShownItemsPos();
}

// Lines the shown items up behind the first and shifts the content by as much as the first has
// moved. If that one goes from 740 to 700 while the scroll is 760, the scroll becomes 720, and the
// item still begins 20 units before the viewport.
void UIDynamicScrollView::UpdateAllShownItemsPos()
{
    if (mItemList.empty())
        return;
    const Vec3 before = mContainerTrans->GetLocalPosition();
    const bool timeRuns = tessel::Time::Delta() > 0;
    mAdjustedVec = timeRuns ? Vec2(before - mLastFrameContainerPos) / tessel::Time::UnscaledDelta() : Vec2(0);

    const float firstBefore = AlongOf(*mItemList.front());
    double along = mSupportScrollBar ? mItemPosMgr.GetItemPos(mItemList.front()->ItemIndex) : 0;
    for (const auto& item : mItemList) {
        Place(*item, along);
        along += StrideOf(*item);
    }
    SetScrolled(float(double(Scrolled()) - firstBefore + AlongOf(*mItemList.front()))); // on screen nothing moves
    mLastFrameContainerPos += mContainerTrans->GetLocalPosition() - before;             // and the jump is no speed

    // The drag is begun again from the moved content, and the speed measured above is put back.
    // The flag has OnFrame do so once more if the direction still fits.
    if (mIsDraging) {
        mScrollRect->OnBeginDrag(mPointerEventData);
        mScrollRect->Rebuild();
        mScrollRect->SetVelocity(mAdjustedVec);
        mNeedAdjustVec = true;
    }
}

void UIDynamicScrollView::MovePanelToItemIndex(int32_t itemIndex, float offset)
{
    PrepareOrRefuse();
    mScrollRect->Stop();
    ClearSnapData();
    if (itemIndex < 0 || mItemTotalCount == 0)
        return;
    const float view = ViewPortSize();
    offset = offset > 0 ? std::min(offset, view) : 0;
    RecycleAllItem();
    // A negative count has no last item to stop at.
    const int32_t index = mItemTotalCount > 0 ? std::min(itemIndex, mItemTotalCount - 1) : itemIndex;
    if (Item* item = Obtain(HandleIndexForLoopScroll(index)).m_Item) {
        SetScrolled(std::max(Scrolled(), 0.0f)); // a stretched start would add to the offset
        Show(*item, 0, double(Scrolled()) + offset);
        UpdateContentSize();
        UpdateListView(view + kMoveSlack, view + kMoveSlack, view, view);
        AdjustPanelPos();
    }
    ClearAllTmpRecycledItem();
}

void UIDynamicScrollView::AdjustPanelPos() // no gap at either end
{
    if (!Prepare() || mItemList.empty())
        return;
    UpdateAllShownItemsPos();
    Item& first = *mItemList.front();
    const float gapAtEnd = m_ViewPortSpan.m_End - SpanInViewPort(*mItemList.back()).m_End;
    const float scrolled = Scrolled();
    if (ViewPortSize() >= GetContentPanelSize() || SpanInViewPort(first).m_Start > m_ViewPortSpan.m_Start) {
        // Scroll and first item both go to zero, so that the layout below puts the first shown
        // item at the viewport's start, whatever its index.
        SetScrolled(0);
        Place(first, 0);
        mLastFrameContainerPos[m_Direction.m_Axis] += m_Direction.m_Sign * scrolled;
    } else if (gapAtEnd > 0) {
        // Moves only the first item and lets the layout below turn that into scrolling. With a bar
        // and a gap of 30, an item at 740 is put at 770; the layout returns it to 740 and takes 30
        // off the scroll, which closes the gap.
        Place(first, double(AlongOf(first)) + gapAtEnd);
    } else {
        return;
    }
    UpdateAllShownItemsPos();
}
