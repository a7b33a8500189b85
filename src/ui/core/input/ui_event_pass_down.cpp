/*
 * Catches a click on an overlay and repeats it, first as a submit and then as a click, to objects
 * lying under the same screen point. Handlers run inside these calls, so a second overlay may be
 * reached while the first is still passing; the shared s_Passing makes it ignore that event.
 */
#include "src/ui/core/input/ui_event_pass_down.h"

#include "engine/scene/scene_object.h"

using tessel::PointerKind;

namespace {
tessel::PointerData s_Passing; // of two overlays in one place, the lower one does not hand the click back
} // namespace

unsigned UIEventPassDown::PointerKinds() const
{
    return PointerKind::Down | PointerKind::Up | PointerKind::Click;
}

void UIEventPassDown::OnPointer(PointerKind kind, const tessel::PointerData& event)
{
    if (kind != PointerKind::Click || s_Passing == event)
        return;
    const tessel::PointerData before = std::exchange(s_Passing, event);
    PassEvent(event, PointerKind::Submit);
    PassEvent(event, PointerKind::Click);
    // Restored, not cleared, as a handler may have caused a different click to be passed within
    // this one.
    s_Passing = before;
}

void UIEventPassDown::PassEvent(const tessel::PointerData& event, PointerKind kind)
{
    const tessel::Ref<tessel::SceneObject> clicked = event->m_Current.m_Object;
    int passed = 0;
    for (auto& hit : tessel::EventSystem::HitsAt(event->m_Position)) {
        if (hit.m_Object == clicked || hit.m_Object == GetOwner())
            continue;
        tessel::EventSystem::Execute(hit.m_Object.Get(), event, kind);
        // An object counts towards the two whether or not it handles the event.
        if (++passed == 2)
            return;
    }
}

tessel::Routine UIEventPassDown::PassEvent_coroutine(tessel::Ref<tessel::SceneObject> go, tessel::PointerData event,
                                                     PointerKind kind)
{
    co_await tessel::Seconds(0.1f);
    // Tested after the wait, since the object may have gone in the meantime.
    if (go)
        tessel::EventSystem::Execute(go.Get(), event, kind);
}

void DescribeUIEventPassDown()
{
    tessel::Describe<UIEventPassDown, tessel::Component>("UIEventPassDown");
}
