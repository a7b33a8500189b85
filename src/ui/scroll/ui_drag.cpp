/*
 * Passes the drags that an object's event listener catches on to an optional receiver and to the
 * scroll views above it. OnStart subscribes to the listener, the three drag handlers keep the
 * click flag and m_Drags up to date, and Relay sends each event to the receiver first and to the
 * views after it. m_Drags remembers the drags under way, so that EndDrags can end them when the
 * object is hidden or destroyed.
 */
#include "src/ui/scroll/ui_drag.h"

#include "src/ui/core/input/ui_event_trigger_listener.h"
#include "src/ui/scroll/grid/k4v_scroll_view.h"
#include "src/ui/scroll/list/ui_dynamic_scroll_view.h"
#include "src/ui/scroll/scalable_scroll_rect.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>

using tessel::PointerData;
using tessel::PointerKind;

namespace {
// Another UIDrag gets the event through tessel::SendDrag, any other component only if it is a
// pointer handler that takes this kind. A null target fails both casts, so Relay need not check
// which views exist.
void Send(tessel::Component* to, PointerKind kind, const PointerData& event)
{
    if (auto* relay = dynamic_cast<UIDrag*>(to))
        tessel::SendDrag(*relay, kind, event);
    else if (auto* handler = dynamic_cast<tessel::IPointerHandler*>(to); handler && handler->PointerKinds() & kind)
        handler->OnPointer(kind, event);
}
} // namespace

// The result is kept, but an empty reference is searched for again on the next call, so a rect
// that gets above this object later is still found.
tessel::ScrollRect* UIDrag::ScrollViewRect()
{
    if (!mScrollViewRect && Alive())
        mScrollViewRect = GetOwner()->GetInParents<tessel::ScrollRect>();
    return mScrollViewRect.Get();
}

UIDynamicScrollView* UIDrag::DynamicScrollView()
{
    // ScrollViewRect() also fills mScrollViewRect, which the next line reads directly.
    if (!mDynamicScrollView && ScrollViewRect())
        mDynamicScrollView = mScrollViewRect->GetOwner()->Get<UIDynamicScrollView>();
    return mDynamicScrollView.Get();
}

K4VScrollView* UIDrag::K4vScrollView()
{
    if (!mK4VScrollView && ScrollViewRect())
        mK4VScrollView = mScrollViewRect->GetOwner()->Get<K4VScrollView>();
    return mK4VScrollView.Get();
}

ScalableScrollRect* UIDrag::ScalableSR()
{
    if (!_scalableScrollRect && Alive())
        _scalableScrollRect = GetOwner()->GetInParents<ScalableScrollRect>();
    return _scalableScrollRect.Get();
}

// Null clears the reference, so the next ScalableSR() searches the parents again.
void UIDrag::SetScalableSR(ScalableScrollRect* rect)
{
    _scalableScrollRect = rect;
}

void UIDrag::OnStart()
{
    UIEventTriggerListener* listener = UIEventTriggerListener::Get(GetOwner());
    listener->onBeginDrag.Add({this, &UIDrag::OnBeginDrag});
    listener->onDrag.Add({this, &UIDrag::OnDrag});
    listener->onEndDrag.Add({this, &UIDrag::OnEndDrag});
    listener->onHidden.Add({this, &UIDrag::EndDrags});
}

void UIDrag::OnBeginDrag(const PointerData& eventData)
{
    if (!eventData || m_InReceiver)
        return;
    if (!EnableClickWhenDrag)
        eventData->m_EligibleForClick = false;
    // Erased before it is added, so a drag that begins twice is listed once and EndDrags ends it
    // once.
    std::erase(m_Drags, eventData);
    // This has to come before Relay, where goesOn looks the event up: unlisted, its begin would
    // reach none of the views.
    m_Drags.push_back(eventData);
    Relay(PointerKind::BeginDrag, eventData, mBeginDrag.Get());
}

void UIDrag::OnDrag(const PointerData& eventData)
{
    if (eventData && !m_InReceiver)
        Relay(PointerKind::Drag, eventData, mDrag.Get());
}

void UIDrag::OnEndDrag(const PointerData& eventData)
{
    if (!eventData || m_InReceiver)
        return;
    if (!EnableClickWhenDrag)
        eventData->m_EligibleForClick = true;
    // Taken out before Relay, so a callback that hides the object does not end the same drag a
    // second time.
    std::erase(m_Drags, eventData);
    Relay(PointerKind::EndDrag, eventData, mEndDrag.Get());
}

void UIDrag::EndDrags(tessel::SceneObject*) // a row that is put away under the finger hears no more of it
{
    // The list is emptied first, so a callback that leads back here finds nothing left to end.
    for (const PointerData& event : std::exchange(m_Drags, {}))
        Relay(PointerKind::EndDrag, event, mEndDrag.Get());
}

void UIDrag::Relay(PointerKind kind, const PointerData& event, tessel::Component* receiver)
{
    // While the receiver runs, events it sends back to the three drag handlers are dropped;
    // otherwise the two could call each other without end. EndDrags does not look at the flag, so
    // hiding the object still ends its drags.
    m_InReceiver = true;
    Notify(*this, &Send, receiver, kind, event); // guarded: the views must hear the end of what they saw begin
    m_InReceiver = false;
    // A callback of one view may have hidden this object and so ended the drag: it does not begin for the next.
    auto goesOn = [&] { return kind != PointerKind::BeginDrag || std::ranges::count(m_Drags, event) > 0; };
    if (goesOn())
        Send(DynamicScrollView(), kind, event);
    if (goesOn())
        Send(K4vScrollView(), kind, event);
    if (goesOn()) {
        Send(ScrollViewRect(), kind, event);
        Send(ScalableSR(), kind, event);
    }
}

void DescribeUIDrag()
{
    tessel::Describe<UIDrag, tessel::Component>("UIDrag")
        .Data("EnableClickWhenDrag", &UIDrag::EnableClickWhenDrag)
        .Data("mScrollViewRect", &UIDrag::mScrollViewRect)
        .Data("mDynamicScrollView", &UIDrag::mDynamicScrollView)
        .Data("mK4VScrollView", &UIDrag::mK4VScrollView)
        .Data("_scalableScrollRect", &UIDrag::_scalableScrollRect)
        .Data("mBeginDrag", &UIDrag::mBeginDrag)
        .Data("mEndDrag", &UIDrag::mEndDrag)
        .Data("mDrag", &UIDrag::mDrag)
        .Property("ScrollViewRect", &UIDrag::ScrollViewRect)
        .Property("DynamicScrollView", &UIDrag::DynamicScrollView)
        .Property("K4vScrollView", &UIDrag::K4vScrollView)
        .Property("ScalableSR", &UIDrag::ScalableSR, &UIDrag::SetScalableSR)
        .Method("OnBeginDrag", &UIDrag::OnBeginDrag)
        .Method("OnDrag", &UIDrag::OnDrag)
        .Method("OnEndDrag", &UIDrag::OnEndDrag);
}
