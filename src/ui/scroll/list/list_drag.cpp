/*
 * Keeps a drag and its speed alive across a new layout: BeforeLayout measures the speed from the
 * last frame's position, AfterLayout restarts the drag with it, and BeginFrame restores it once.
 */
#include "src/ui/scroll/list/list_drag.h"

#include "engine/scene/time.h"

using tessel::ScrollRect;
using tessel::Vec2;

void ListDrag::Begin(const tessel::PointerEvent& event)
{
    mIsDraging = true;
    *mPointerEventData = event;
}

void ListDrag::Follow(const tessel::PointerEvent& event)
{
    if (event.m_PointerId == mPointerEventData->m_PointerId)
        *mPointerEventData = event;
}

void ListDrag::End(const tessel::PointerEvent& event)
{
    if (event.m_PointerId == mPointerEventData->m_PointerId)
        mIsDraging = false;
}

bool ListDrag::Forget()
{
    mNeedAdjustVec = false;
    return std::exchange(mIsDraging, false);
}

void ListDrag::BeginFrame(ScrollRect& scroll, int axis)
{
    // The product is positive only if the content still moves the same way on this axis; a
    // reversed or stopped one keeps its own velocity.
    if (std::exchange(mNeedAdjustVec, false) && scroll.GetVelocity()[axis] * mAdjustedVec[axis] > 0)
        scroll.SetVelocity(mAdjustedVec);
}

void ListDrag::BeforeLayout(tessel::Vec3 position)
{
    const Vec2 way(position - mLastFrameContainerPos);
    mAdjustedVec = tessel::Time::Delta() > 0 ? way / tessel::Time::UnscaledDelta() : Vec2(0);
}

void ListDrag::AfterLayout(ScrollRect& scroll, tessel::Vec3 jump)
{
    NoteJump(jump);
    if (!mIsDraging)
        return;
    scroll.OnBeginDrag(mPointerEventData);
    scroll.Rebuild();
    scroll.SetVelocity(mAdjustedVec);
    mNeedAdjustVec = true;
}
