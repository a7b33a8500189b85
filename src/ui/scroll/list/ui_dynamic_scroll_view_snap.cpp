// How a list that has slowed down eases an item's snap point onto the viewport's.
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include "engine/scene/time.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_click_event_listener.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {
constexpr float kAtRest = 2;      // units a second
constexpr float kUnstretched = 3; // units beyond an end
} // namespace

void UIDynamicScrollView::SnapData::Clear()
{
    mSnapStatus = SnapStatus::NoTargetSet;
    mIsForceSnapTo = false;
}

// A target that is not shown makes UpdateCurSnapData clear the request. The force flag keeps the
// move from being dropped while another item is the nearest.
void UIDynamicScrollView::SetSnapTargetItemIndex(int32_t itemIndex)
{
    mCurSnapData.mSnapTargetIndex = itemIndex;
    mCurSnapData.mSnapStatus = SnapStatus::TargetHasSet;
    mCurSnapData.mIsForceSnapTo = true;
}

void UIDynamicScrollView::UpdateSnapMove(bool immediate)
{
    if (!mItemSnapEnable || !Prepare() || mItemList.empty())
        return;
    const bool moved = std::exchange(mLastSnapCheckPos, Scrolled()) != Scrolled();
    // While the content moves, the extra count is left alone; one update at rest uses it up.
    if (moved || std::exchange(mLeftSnapUpdateExtraCount, 0) > 0)
        UpdateNearestItem();
    // Prepared again, as UpdateNearestItem may run a script's handler.
    if (!Prepare() || !CanSnap())
        return ClearSnapData();
    UpdateCurSnapData();
    if (mCurSnapData.mSnapStatus == SnapStatus::SnapMoving)
        MoveSnap(immediate);
}

void UIDynamicScrollView::UpdateNearestItem()
{
    Item* nearest = FindSnapItem();
    m_NearestItem = nearest;
    // Stored before the notification, so that its handler reads the new index; -1 stands for none.
    const int32_t before = std::exchange(mCurSnapNearestItemIndex, nearest ? nearest->ItemIndex : -1);
    if (nearest && nearest->ItemIndex != before)
        Notify(*this, mOnSnapNearestChanged, this, nearest);
}

// For a viewport of 600, both shares 0.5 and an item of 96 starting at 240, 300 - (240 + 48)
// leaves 12, which m_Sign turns into the axis's direction.
float UIDynamicScrollView::WayToSnapPoint(float itemStart, const Item& item) const // of the content, on its axis
{
    return m_Direction.m_Sign * (m_Direction.ShareOf(mViewPortSnapPivot) * ViewPortSize() -
                                 (itemStart + m_Direction.ShareOf(mItemSnapPivot) * SizeOf(item)));
}

UIDynamicScrollViewItem* UIDynamicScrollView::FindSnapItem() const
{
    Item* nearest = nullptr;
    float least = std::numeric_limits<float>::max(), start = SpanInViewPort(*mItemList.front()).m_Start;
    for (const auto& item : mItemList) {
        const float distance = std::abs(WayToSnapPoint(start, *item));
        // Distances along the list fall and then rise, so the first that is not smaller ends the
        // search. Of two equally near items the earlier one wins.
        if (!(distance < least))
            break;
        least = distance;
        nearest = item.Get();
        start += StrideOf(*item);
    }
    return nearest;
}

void UIDynamicScrollView::UpdateAllShownItemSnapData()
{
    if (!mItemSnapEnable || !Prepare() || mItemList.empty())
        return;
    float start = SpanInViewPort(*mItemList.front()).m_Start;
    for (const auto& item : mItemList) {
        item->DistanceWithViewPortSnapCenter = WayToSnapPoint(start, *item);
        start += StrideOf(*item);
    }
}

float UIDynamicScrollView::ScrollRange() const
{
    return mContainerTrans->GetSize()[m_Direction.m_Axis] - m_ViewPortSpan.m_End;
}

bool UIDynamicScrollView::CanSnap() const
{
    // std::clamp in MoveSnap needs an upper bound that is not below zero; this refusal sees to it.
    if (mIsDraging || (mScrollBarClickEventListener && mScrollBarClickEventListener->IsPressd()) ||
        !(ScrollRange() > 0))
        return false;
    const float speed = std::abs(mScrollRect->GetVelocity()[m_Direction.m_Axis]);
    if (speed > m_Param.mSnapVecThreshold)
        return false;
    // Below two units a second even a stretched content may snap; at higher speeds up to the
    // threshold it has to be within three units of its ends.
    return speed < kAtRest || (Scrolled() >= -kUnstretched && Scrolled() <= ScrollRange() + kUnstretched);
}

void UIDynamicScrollView::UpdateCurSnapData() // each status falls through to the next in the same call
{
    SnapData& snap = mCurSnapData;
    if (mItemList.empty())
        return snap.Clear();
    // A forced move under way goes on although other items become nearest; once finished, it too
    // gives way to them.
    const bool underWay = snap.mSnapStatus == SnapStatus::SnapMoving && !snap.mIsForceSnapTo;
    if ((underWay || snap.mSnapStatus == SnapStatus::SnapMoveFinish) &&
        snap.mSnapTargetIndex != mCurSnapNearestItemIndex)
        snap.mSnapStatus = SnapStatus::NoTargetSet;
    if (snap.mSnapStatus == SnapStatus::NoTargetSet && GetShownItemByItemIndex(mCurSnapNearestItemIndex))
        snap = {.mSnapStatus = SnapStatus::TargetHasSet, .mSnapTargetIndex = mCurSnapNearestItemIndex};
    if (snap.mSnapStatus != SnapStatus::TargetHasSet)
        return;
    const Item* target = GetSnapTarget(snap.mSnapTargetIndex);
    if (!target)
        return snap.Clear();
    UpdateAllShownItemSnapData();
    snap.mTargetSnapVal = target->DistanceWithViewPortSnapCenter;
    snap.mCurSnapVal = 0;
    snap.m_Owed = 0;
    snap.mSnapStatus = SnapStatus::SnapMoving;
}

// A short loop shows an index more than once: the way leads to the item that the search found, not to its twin.
UIDynamicScrollViewItem* UIDynamicScrollView::GetSnapTarget(int32_t itemIndex) const
{
    // m_NearestItem may date from an earlier frame, so its list and index are compared before it
    // is used.
    const bool found = m_NearestItem && m_NearestItem->m_ShownIn == this && m_NearestItem->ItemIndex == itemIndex;
    return found ? m_NearestItem.Get() : GetShownItemByItemIndex(itemIndex);
}

float UIDynamicScrollView::NextSnapValue()
{
    return tessel::SmoothDamp(mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal, mSmoothDumpVel,
                              m_Param.mSmoothDumpRate, tessel::Time::Delta());
}

void UIDynamicScrollView::MoveSnap(bool immediate)
{
    SnapData& snap = mCurSnapData;
    if (mScrollRect->GetVelocity()[m_Direction.m_Axis] != 0)
        mScrollRect->Stop();
    // NextSnapValue reads the old value before std::exchange replaces it, and the old one comes
    // back as the result.
    const float before = std::exchange(snap.mCurSnapVal, NextSnapValue());
    const bool finished = immediate || std::abs(snap.mTargetSnapVal - snap.mCurSnapVal) < m_Param.mSnapFinishThreshold;
    if (finished)
        snap.mSnapStatus = SnapStatus::SnapMoveFinish;
    const float way = (finished ? snap.mTargetSnapVal : snap.mCurSnapVal) - before;
    // Floats near 6,660,000 are 0.5 apart, so an advance of 0.1 would be lost to rounding. m_Owed
    // carries the lost part on: after three such frames the content moves by 0.5 and -0.2 is owed.
    const double wanted = double(Scrolled()) - m_Direction.m_Sign * way + snap.m_Owed;
    snap.m_Owed = wanted - float(wanted);
    const float allowed = std::clamp(float(wanted), 0.0f, ScrollRange());
    SetScrolled(allowed);
    OnSnapMoved({snap.mCurSnapVal - before, finished, allowed != float(wanted)});
    // Comes last, because the handler may change the list and nothing is read after it.
    if (Item* item = finished ? GetSnapTarget(mCurSnapNearestItemIndex) : nullptr)
        Notify(*this, mOnSnapItemFinished, this, item);
}
