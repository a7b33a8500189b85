/*
 * Times a press frame by frame and reports either a click or a long press with its end. A Down
 * starts the clock, OnFrame raises the long press once the threshold has passed, and Up, a new
 * Down or hiding the object ends it. The long press flag outlives the Up, because the click that
 * follows is judged by it.
 */
#include "src/ui/core/input/ui_long_press_trigger_listener.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"

using tessel::PointerKind;

UILongPressTriggerListener* UILongPressTriggerListener::Get(tessel::SceneObject* go)
{
    auto* listener = go ? go->Get<UILongPressTriggerListener>() : nullptr;
    return listener || !go ? listener : go->Add<UILongPressTriggerListener>();
}

unsigned UILongPressTriggerListener::PointerKinds() const
{
    return PointerKind::Click | PointerKind::Down | PointerKind::Up | PointerKind::Exit;
}

void UILongPressTriggerListener::OnPointer(PointerKind kind, const tessel::PointerData& event)
{
    if (kind == PointerKind::Click) {
        // An overlay hands on clicks of presses that were its own. Those of a second finger here are none, either.
        const tessel::SceneObject* pressed = event->m_Press.m_Object.Get();
        // After a long press only a click from another press, begun on an object outside this one,
        // still counts.
        if (!m_IsLongPress || (event != m_Press && pressed && !pressed->GetTransform()->IsChildOf(GetTransform())))
            onClick(GetOwner());
        return;
    }
    // An Exit stops the clock, so a finger that slides off before the threshold makes no long
    // press. One that slides off later leaves the long press running until Up.
    mIsPointerDown = kind == PointerKind::Down;
    if (kind == PointerKind::Down) {
        m_IsLongPress = false;
        m_Press = event;
        mPressStartedTime = tessel::Time::Now();
    }
    if (kind != PointerKind::Exit) // another finger ends it, too
        EndLongPress();
}

void UILongPressTriggerListener::OnDisable() // nothing tells a hidden object that the finger goes
{
    mIsPointerDown = false;
    EndLongPress();
}

void UILongPressTriggerListener::EndLongPress()
{
    // The flag is cleared before the call, so a handler that hides the object does not raise the
    // end a second time through OnDisable.
    if (std::exchange(m_AwaitsEnd, false))
        onLongPressEnd(GetOwner());
}

void UILongPressTriggerListener::OnFrame()
{
    // mIsPointerDown is tested first because m_Press holds no event before the first Down. The
    // threshold itself is not enough: with 0.5, a press at 10.0 becomes long in the first frame
    // later than 10.5.
    if (!mIsPointerDown || m_IsLongPress || !m_Press->m_EligibleForClick ||
        tessel::Time::Now() - mPressStartedTime <= _longPressThreshold)
        return;
    // Set before the handler runs: if it hides the object, OnDisable still reports the end.
    m_IsLongPress = m_AwaitsEnd = true;
    onLongPress(GetOwner());
}

void DescribeUILongPressTriggerListener()
{
    using P = UILongPressTriggerListener;
    tessel::Describe<P, tessel::Component>("UILongPressTriggerListener")
        .Static("Get", &P::Get)
        .Method("Init", &P::Init)
        .Data("onClick", &P::onClick)
        .Data("onLongPress", &P::onLongPress)
        .Data("onLongPressEnd", &P::onLongPressEnd)
        .Data("onApplicationFocus", &P::onApplicationFocus)
        .Data("_longPressThreshold", &P::_longPressThreshold)
        .Property("IsLongPress", &P::IsLongPress);
}
