/*
 * Brings a list to rest with an item's snap point on the viewport's. Update searches for the
 * nearest item, checks whether the list may snap, advances the status and then moves the content
 * by one step. mCurSnapData carries the status, the target and the measured way from frame to
 * frame, and mCurSnapNearestItemIndex holds the search's result. Subclasses can replace the
 * search, the easing and what follows a step.
 */
#include "src/ui/scroll/list/item_snap.h"

#include "engine/scene/time.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view_click_event_listener.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {
constexpr float kAtRest = 2;      // units a second
constexpr float kUnstretched = 3; // units beyond an end
} // namespace

ItemSnap::ItemSnap(UIDynamicScrollView& list, ItemLayout& layout, const InitParam& param)
    : m_List(list), m_Layout(layout), m_Param(param)
{
}

ItemSnap::~ItemSnap() = default;

// Takes effect in a later Update, which measures the way anew even if another move is running. The
// forced flag keeps this target while other items are nearer, but an Update in which CanSnap
// refuses drops it.
void ItemSnap::SetSnapTargetItemIndex(int32_t itemIndex)
{
    mCurSnapData.mSnapTargetIndex = itemIndex;
    mCurSnapData.mSnapStatus = SnapStatus::TargetHasSet;
    mCurSnapData.mIsForceSnapTo = true;
}

void ItemSnap::ClearSnapData()
{
    mCurSnapData.mSnapStatus = SnapStatus::NoTargetSet;
    mCurSnapData.mIsForceSnapTo = false;
    mSmoothDumpVel = 0;
}

void ItemSnap::Update(bool immediate)
{
    if (!m_List.mItemSnapEnable || !m_List.Prepare() || m_Layout.Shown().empty())
        return;
    const bool moved = std::exchange(mLastSnapCheckPos, m_Layout.Scrolled()) != m_Layout.Scrolled();
    // While the list moves, || stops at its first operand and the extra search stays pending for a
    // frame without movement.
    if (MaySearch() && (moved || std::exchange(mLeftSnapUpdateExtraCount, 0) > 0))
        UpdateNearestItem();
    if (!m_List.Prepare() || !CanSnap())
        return ClearSnapData();
    UpdateCurSnapData();
    if (mCurSnapData.mSnapStatus == SnapStatus::SnapMoving)
        MoveSnap(immediate);
}

void ItemSnap::UpdateNearestItem()
{
    Item* nearest = FindSnapItem();
    m_NearestItem = nearest;
    const int32_t before = std::exchange(mCurSnapNearestItemIndex, nearest ? nearest->ItemIndex : -1);
    // Item and index are stored before this call, so the handler reads the new ones. Losing the
    // nearest item is not announced.
    if (nearest && nearest->ItemIndex != before)
        Notify(m_List, m_List.mOnSnapNearestChanged, &m_List, nearest);
}

float ItemSnap::WayToSnapPoint(float itemStart, const Item& item) const // of the content, on its axis
{
    const ListDirection& direction = m_Layout.Direction();
    // Example: a top-to-bottom list has sign -1. With both pivots in the middle, a viewport of 400
    // and an item of 60 that starts at 100, the points lie at 200 and 130. The way is -70: the
    // content has to go down by 70.
    return direction.m_Sign * (direction.ShareOf(m_List.mViewPortSnapPivot) * m_Layout.ViewPortSize() -
                               (itemStart + direction.ShareOf(m_List.mItemSnapPivot) * m_Layout.SizeOf(item)));
}

UIDynamicScrollViewItem* ItemSnap::FindSnapItem() const
{
    Item* nearest = nullptr;
    float least = std::numeric_limits<float>::max(), start = m_Layout.SpanInViewPort(*m_Layout.Shown()[0]).m_Start;
    for (const auto& item : m_Layout.Shown()) {
        const float distance = std::abs(WayToSnapPoint(start, *item));
        // Snap points follow each other in list order, so the distance first falls and then grows,
        // and the search can end here. Of two equally near items the earlier one wins.
        if (!(distance < least))
            break;
        least = distance;
        nearest = item.Get();
        start += m_Layout.StrideOf(*item);
    }
    return nearest;
}

void ItemSnap::UpdateAllShownItemSnapData()
{
    if (!m_List.mItemSnapEnable || !m_List.Prepare() || m_Layout.Shown().empty())
        return;
    float start = m_Layout.SpanInViewPort(*m_Layout.Shown()[0]).m_Start;
    for (const auto& item : m_Layout.Shown()) {
        item->DistanceWithViewPortSnapCenter = WayToSnapPoint(start, *item);
        start += m_Layout.StrideOf(*item);
    }
}

bool ItemSnap::CanSnap() const
{
    const float range = m_Layout.ScrollRange(), scrolled = m_Layout.Scrolled();
    if (m_Layout.m_Drag.IsDraging() || (mScrollBarClickEventListener && mScrollBarClickEventListener->IsPressd()) ||
        !(range > 0))
        return false;
    const tessel::ScrollRect& scroll = *m_Layout.ScrollRect();
    const float speed = std::abs(scroll.GetVelocity()[m_Layout.Direction().m_Axis]);
    if (speed > m_Param.mSnapVecThreshold)
        return false;
    // An elastic end comes back by itself: here it would jump.
    const bool mayBeStretched = speed < kAtRest && scroll.GetEnds() != tessel::ScrollEnds::Elastic;
    return mayBeStretched || (scrolled >= -kUnstretched && scrolled <= range + kUnstretched);
}

void ItemSnap::UpdateCurSnapData() // each status falls through to the next in the same call
{
    SnapData& snap = mCurSnapData;
    if (m_Layout.Shown().empty())
        return ClearSnapData();
    const bool underWay = snap.mSnapStatus == SnapStatus::SnapMoving && !snap.mIsForceSnapTo;
    // Example: an unforced move heads for item 4 when item 5 becomes the nearest. The status drops
    // to NoTargetSet, takes 5 as its target and is SnapMoving again when the call ends. A forced
    // move skips this until it has finished.
    if ((underWay || snap.mSnapStatus == SnapStatus::SnapMoveFinish) &&
        snap.mSnapTargetIndex != mCurSnapNearestItemIndex)
        snap.mSnapStatus = SnapStatus::NoTargetSet;
    if (snap.mSnapStatus == SnapStatus::NoTargetSet && m_List.GetShownItemByItemIndex(mCurSnapNearestItemIndex))
        snap = {.mSnapStatus = SnapStatus::TargetHasSet, .mSnapTargetIndex = mCurSnapNearestItemIndex};
    if (snap.mSnapStatus != SnapStatus::TargetHasSet)
        return;
    const Item* target = GetSnapTarget(snap.mSnapTargetIndex);
    if (!target)
        return ClearSnapData();
    UpdateAllShownItemSnapData();
    snap.mTargetSnapVal = target->DistanceWithViewPortSnapCenter;
    snap.mCurSnapVal = 0;
    snap.m_Owed = 0;
    snap.mSnapStatus = SnapStatus::SnapMoving;
}

// A short loop shows an index more than once: the way leads to the item that the search found, not to its twin.
UIDynamicScrollViewItem* ItemSnap::GetSnapTarget(int32_t itemIndex) const
{
    const bool found = m_NearestItem && m_NearestItem->m_ShownIn == &m_List && m_NearestItem->ItemIndex == itemIndex;
    return found ? m_NearestItem.Get() : m_List.GetShownItemByItemIndex(itemIndex);
}

float ItemSnap::NextSnapValue()
{
    return tessel::SmoothDamp(mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal, mSmoothDumpVel,
                              m_Param.mSmoothDumpRate, tessel::Time::Delta());
}

void ItemSnap::MoveSnap(bool immediate)
{
    SnapData& snap = mCurSnapData;
    const ListDirection& direction = m_Layout.Direction();
    if (tessel::ScrollRect& scroll = *m_Layout.ScrollRect(); scroll.GetVelocity()[direction.m_Axis] != 0)
        scroll.Stop();
    const float before = std::exchange(snap.mCurSnapVal, NextSnapValue()), scrolled = m_Layout.Scrolled();
    const bool arrives = immediate || std::abs(snap.mTargetSnapVal - snap.mCurSnapVal) < m_Param.mSnapFinishThreshold;
    const float way = (arrives ? snap.mTargetSnapVal : snap.mCurSnapVal) - before;
    const double wanted = double(scrolled) - direction.m_Sign * way + snap.m_Owed;
    // Near 1,000,000 a float has steps of 0.0625, so a move of 0.02 would be rounded away in each
    // frame. Carried over, two of them make 0.04, which rounds up to a whole step.
    snap.m_Owed = wanted - float(wanted);
    const float allowed = std::clamp(float(wanted), 0.0f, m_Layout.ScrollRange());
    m_Layout.SetScrolled(allowed);

    const bool clamped = allowed != float(wanted);
    // With a range of 500, a step from 490 to 510 is held at 500 and finishes the move. A step
    // from -3 to -1 is clamped to 0 against no resistance, so the rest is measured anew from
    // there.
    const bool held = clamped && (wanted > allowed) == (wanted > scrolled); // by the list's end: it gets no further
    const bool finished = arrives || held;
    if (finished) {
        snap.mSnapStatus = SnapStatus::SnapMoveFinish;
        mSmoothDumpVel = 0;
    } else if (clamped) { // back from a stretched end: the rest of the way is another one
        snap.mSnapStatus = SnapStatus::TargetHasSet;
    }
    // Has to run before the finish is announced, because it settles which item
    // mCurSnapNearestItemIndex names.
    OnSnapMoved({snap.mCurSnapVal - before, finished, held});
    if (Item* item = finished ? GetSnapTarget(mCurSnapNearestItemIndex) : nullptr)
        Notify(m_List, m_List.mOnSnapItemFinished, &m_List, item);
}
