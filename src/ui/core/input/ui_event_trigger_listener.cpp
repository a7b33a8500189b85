/*
 * Sorts each pointer event of one object by its kind and raises the matching delegate. On the way
 * it tracks whether the object is pressed and which drags are running, and the running drags
 * decide whether a click is let through. State is changed before the handlers are called, so they
 * read the new values. Hiding the object ends press and drags alike.
 */
#include "src/ui/core/input/ui_event_trigger_listener.h"

#include "engine/scene/scene_object.h"

using tessel::PointerKind;

UIEventTriggerListener* UIEventTriggerListener::Get(tessel::SceneObject* go)
{
    auto* listener = go ? go->Get<UIEventTriggerListener>() : nullptr;
    return listener || !go ? listener : go->Add<UIEventTriggerListener>();
}

void UIEventTriggerListener::OnDisable()
{
    m_IsPressd = false;
    m_Drags.clear();
    // Comes last, so that handlers already see the object as neither pressed nor dragged.
    onHidden(GetOwner());
}

void UIEventTriggerListener::OnPointer(PointerKind kind, const tessel::PointerData& event)
{
    constexpr unsigned withoutData =
        PointerKind::Select | PointerKind::UpdateSelected | PointerKind::Submit | PointerKind::Deselect;
    // A finger's drag stays in m_Drags until its EndDrag, so a click that arrives before that is
    // dropped. One dragging finger also blocks the clicks of the others.
    if (kind == PointerKind::Click && IsDragging())
        return;
    // The four kinds above leave the data of the last real pointer event in place.
    if (!(withoutData & kind))
        m_CurrentPointerEventData = event;
    tessel::SceneObject* go = GetOwner();
    switch (kind) {
    case PointerKind::Click:
        // Only a count of exactly 2 is a double click: three quick clicks give onClick,
        // onDoubleClick, onClick.
        return event->m_ClickCount == 2 ? onDoubleClick(go) : onClick(go);
    case PointerKind::Down:
        m_IsPressd = true;
        return onDown(go);
    case PointerKind::Up:
        m_IsPressd = false;
        return onUp(go);
    case PointerKind::Enter:
        return onEnter(go);
    case PointerKind::Exit:
        return onExit(go);
    case PointerKind::Select:
        return onSelect(go);
    case PointerKind::UpdateSelected:
        return onUpdateSelect(go);
    case PointerKind::BeginDrag:
        // A drag whose end was already heard is not recorded: no second end would remove it, and
        // clicks would stay blocked until the object is disabled.
        if (!onBeginDrag.Empty() && event != m_Ended)
            m_Drags.push_back(event);
        return onBeginDrag(event);
    case PointerKind::Drag:
        return onDrag(event);
    case PointerKind::EndDrag:
        // Nothing to erase means that the drag was never recorded, so its end is remembered in
        // case the beginning still follows.
        if (std::erase(m_Drags, event) == 0)
            m_Ended = event;
        return onEndDrag(event);
    case PointerKind::Scroll:
        return onScroll(event);
    case PointerKind::Submit:
    case PointerKind::Deselect:
        return;
    }
}

void DescribeEventListeners()
{
    using L = UIEventTriggerListener;
    tessel::DescribeEvent<tessel::SceneObject*>("UIEventTriggerListener.DelegateGameObject");
    tessel::DescribeEvent<const tessel::PointerData&>("UIEventTriggerListener.PointerEventDataDelegate");
    tessel::Describe<L, tessel::Component>("UIEventTriggerListener")
        .Static("Get", &L::Get)
        .Data("onClick", &L::onClick)
        .Data("onDoubleClick", &L::onDoubleClick)
        .Data("onDown", &L::onDown)
        .Data("onEnter", &L::onEnter)
        .Data("onExit", &L::onExit)
        .Data("onUp", &L::onUp)
        .Data("onSelect", &L::onSelect)
        .Data("onUpdateSelect", &L::onUpdateSelect)
        .Data("onBeginDrag", &L::onBeginDrag)
        .Data("onDrag", &L::onDrag)
        .Data("onEndDrag", &L::onEndDrag)
        .Data("onScroll", &L::onScroll)
        .Data("onApplicationFocus", &L::onApplicationFocus)
        .Property("IsPressd", &L::IsPressd)
        .Property("IsDragging", &L::IsDragging)
        .Property("CurrentPointerEventData", &L::CurrentPointerEventData);
}
