/*
 * Relays pointer events from an object in front to what lies under the same point. A click goes
 * through PassEvent to PassClick at once, while a drag makes PassEvent look for a scroll rect,
 * which then gets the drag events until EndDrag. m_Drag and _scroll hold that one relayed drag,
 * and a newer one replaces it.
 */
#include "src/ui/scroll/pass_event_component.h"

#include "engine/scene/scene_object.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"
#include "src/ui/scroll/scroll_errors.h"

using tessel::PointerData;
using tessel::PointerKind;

void PassEventComponent::SetCheckIdx(int32_t checkScrollIdx, int32_t checkClickIdx)
{
    _checkScrollIdx = checkScrollIdx;
    _checkClickIdx = checkClickIdx;
}

void PassEventComponent::PassEvent(const PointerData& data, int32_t type)
{
    if (!data)
        RefuseCall(*this, "there is no pointer event to pass on");
    const std::vector<tessel::Hit> hits = tessel::EventSystem::HitsAt(data->m_Position);
    const int32_t deepest = type == kClick ? _checkClickIdx : _checkScrollIdx;
    for (int32_t i = 0; i < int32_t(hits.size()) && i <= deepest; ++i) {
        const auto& object = hits[size_t(i)].m_Object;
        // The skipped object still uses up its index: with the catcher in front and _checkClickIdx
        // 0, a click reaches nothing.
        if (object == data->m_Current.m_Object)
            continue;
        if (type == kClick)
            return PassClick(object);
        if (auto* scroll = object->Get<tessel::ScrollRect>()) {
            if (type == kDrag)
                _scroll = scroll;
            return;
        }
    }
}

void PassEventComponent::PassClick(tessel::Ref<tessel::SceneObject> to)
{
    // The callback may change the scene, so the target is tested only after it has run.
    Notify(*this, callback);
    if (auto* listener = to ? to->Get<UIEventTriggerListener>() : nullptr)
        listener->onClick(to.Get());
}

void PassEventComponent::OnPointerClick(const PointerData& eventData)
{
    if (!m_Drag)
        PassEvent(eventData, kClick);
}

unsigned PassEventComponent::PointerKinds() const
{
    // Exit is needed to end a relayed drag when its finger leaves the object.
    return tessel::kDragKinds | PointerKind::Click | PointerKind::Enter | PointerKind::Exit;
}

void PassEventComponent::OnPointer(PointerKind kind, const PointerData& event)
{
    if (kind == PointerKind::Click)
        return OnPointerClick(event);
    if (kind == PointerKind::EndDrag || kind == PointerKind::Exit) {
        if (event == m_Drag) // other fingers come and go
            EndDrag();
        return;
    }
    if (kind == PointerKind::BeginDrag) {
        if (m_Drag)
            m_Drag->m_EligibleForClick = false; // nor does that finger click if it leaves last
        EndDrag();                              // of another finger, perhaps on another scroll rect
        m_Drag = event;
        PassEvent(event, kDrag);
    }
    // A BeginDrag comes through here too, so the scroll rect found just above gets its begin as
    // well.
    if (_scroll)
        tessel::SendDrag(*_scroll, kind, event);
}

void PassEventComponent::EndDrag()
{
    // Both fields are emptied before the scroll rect is told, so a release after Exit or OnDisable
    // finds nothing left to end.
    const PointerData drag = std::exchange(m_Drag, nullptr);
    if (const auto scroll = std::exchange(_scroll, nullptr))
        scroll->OnEndDrag(drag);
}

void DescribePassEventComponent()
{
    using P = PassEventComponent;
    tessel::Describe<P, tessel::Component>("PassEventComponent")
        .Data("_checkScrollIdx", &P::_checkScrollIdx)
        .Data("_checkClickIdx", &P::_checkClickIdx)
        .Method("SetClickCallback", &P::SetClickCallback)
        .Method("SetCheckIdx", &P::SetCheckIdx)
        .Method("PassEvent", &P::PassEvent)
        .Method("OnPointerClick", &P::OnPointerClick);
}
