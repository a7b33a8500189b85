/*
 * Chooses the snap target by the direction of the last swipe and reports the moves to the debug
 * log. NoteDrag gathers the direction, FindSnapItem walks the shown items with it, and OnSnapMoved
 * clears it once a move ends. Until the next drag a search therefore finds nothing, and the list
 * stays where it came to rest.
 */
#include "src/ui/scroll/list/swipe_snap.h"

#include "engine/data/text.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"

#include <limits>

namespace {

template <class... A>
void LogTrace(const char* form, const A&... values)
{
    LogWrapper::LogDebug([&] { return tessel::Format(form, values...); });
}

} // namespace

SwipeSnap::Trace SwipeSnap::Traced() const
{
    return m_List.IsVertList() ? Trace::Moves : Trace::RangeOnly;
}

void SwipeSnap::NoteDrag(const tessel::PointerData& event)
{
    // An event without movement on an axis keeps the earlier direction there, so a finger that
    // pauses before it lifts still counts as a swipe.
    for (int axis : {0, 1})
        if (event && event->m_Delta[axis] != 0)
            mDragDir[axis] = event->m_Delta[axis];
}

// Walks towards the edge through which items come in, up to the last one whose snap point has crossed it.
UIDynamicScrollViewItem* SwipeSnap::FindSnapItem() const
{
    const ListDirection& direction = m_Layout.Direction();
    const float drag = direction.m_Sign * mDragDir[direction.m_Axis];
    if (drag == 0)
        return nullptr;
    // Measured along the list, a negative drag takes the content towards the start, which brings
    // in later items.
    const bool forward = drag < 0;
    const int32_t step = forward ? 1 : -1;
    const float share = mItemSnapConditionPivot[direction.m_Axis], view = m_Layout.ViewPortSize();
    float edge = forward ? m_Layout.SpanInViewPort(*m_Layout.Shown().front()).m_Start
                         : m_Layout.SpanInViewPort(*m_Layout.Shown().back()).m_End;
    float least = std::numeric_limits<float>::max();
    int32_t found = -1;
    for (int32_t place = forward ? 0 : m_List.ShownItemCount() - 1;
         const Item* item = m_List.GetShownItemByIndex(place); place += step) {
        const float point = edge + float(step) * share * m_Layout.SizeOf(*item),
                    distance = forward ? view - point : point;
        TraceVisit(forward, point, distance, place);
        // Example going forward: the view is 400, the items are 300 without gaps, the share is 0.1
        // and the first item starts at -100. The points lie at -70, 230 and 530, the distances are
        // 470, 170 and -130, so the second item is found.
        if (!(distance > 0 && distance < least))
            break;
        least = distance;
        found = place;
        edge += float(step) * m_Layout.StrideOf(*item);
    }
    if (found >= 0 && Traced() >= Trace::Moves)
        LogTrace("UIDynamicScrollViewWithSnapCondition:curIndex={0} isDraggind={1}", found, m_List.IsDraging());
    return m_List.GetShownItemByIndex(found);
}

void SwipeSnap::TraceVisit(bool forward, float point, float distance, int32_t place) const
{
    if (Traced() == Trace::Searches)
        LogTrace("UIDynamicScrollViewWithSnapCondition:viewport={0} item={1} curDist={2} i={3}{4}",
                 forward ? m_Layout.Direction().m_Sign * m_Layout.ViewPortSize() : 0,
                 m_Layout.Direction().m_Sign * point, distance, place, forward ? " scroll toTop" : "");
}

void SwipeSnap::OnSnapMoved(const SnapMove& move)
{
    if (Traced() >= Trace::Moves) {
        LogTrace("UIDynamicScrollViewWithSnapCondition:{0} mCurSnapData.mCurSnapVal={1} "
                 "mCurSnapData.mTargetSnapVal={2} mCurSnapNearestItemIndex={3} dt={4} "
                 "isDraggind={5}",
                 StepName(), mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal, CurSnapNearestItemIndex(),
                 move.m_Way, m_List.IsDraging());
        if (move.m_Finished)
            LogTrace("UIDynamicScrollViewWithSnapCondition:** Set SnapMoveFinish");
    }
    if (!move.m_Finished)
        return;
    mDragDir = tessel::Vec2(0);
    // MoveSnap announces the finish for this index, and no search runs here to set it.
    mCurSnapNearestItemIndex = mCurSnapData.mSnapTargetIndex; // also when scripts have set it
    if (move.m_OutsideRange) {
        LogTrace("UIDynamicScrollViewWithSnapCondition:pos {0} outside range, SnapStatus.SnapMoving, Set NoTargetSet, "
                 "mCurSnapNearestItemIndex={1}",
                 m_List.IsVertList() ? "y" : "x", CurSnapNearestItemIndex());
        mCurSnapData.mSnapStatus = SnapStatus::NoTargetSet;
        // The nearest index still names the item that the list's end kept out of reach. Without a
        // new search, the next update would take it as its target again.
        ForceSnapUpdateCheck(); // without a direction it finds nothing, and the list rests
    }
}

float PageSnap::NextSnapValue()
{
    // With a velocity of 10 and a frame of 0.02 seconds, each step covers 0.2 of what is left: of
    // 300 first 60, then 48.
    return tessel::Lerp(mCurSnapData.mCurSnapVal, mCurSnapData.mTargetSnapVal,
                        tessel::Time::Delta() * mItemSnapVelocity);
}
