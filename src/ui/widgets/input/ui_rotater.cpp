/*
 * Turns a pointer transform to the direction of a drag or to an angle set from code, in whole
 * steps. Both ways meet in TurnTo, which works counterclockwise, rounds down and keeps a count of
 * steps; clockwise angles are negated on the way in and out. Only a drag that changes the step
 * raises onAngleChanged.
 */
#include "src/ui/widgets/input/ui_rotater.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

#include <cmath>

void UIRotater::SetPointer(tessel::Transform* hand)
{
    m_Pointer = hand;
    if (current != 0) // until it is turned it stands as the template has it
        TurnPointer();
}

void UIRotater::SetAngle(float angle)
{
    // Clockwise 90 becomes 270 counterclockwise, which is 27 steps of 10.
    TurnTo(tessel::Repeat(-angle, 360));
}

void UIRotater::OnStart()
{
    if (auto* listener = GetOwner()->Get<UIEventTriggerListener>())
        listener->onDrag = UIEventTriggerListener::PointerEventDataDelegate::Handler(this, &UIRotater::OnDrag);
    else
        LogFault(*this, "needs a UIEventTriggerListener");
}

void UIRotater::OnDrag(const tessel::PointerData& event)
{
    if (!event)
        return;
    const auto point = tessel::LocalPointOf(*event, *GetTransform());
    // A finger at -95 gives -10 steps of 10, and listeners hear 100.
    if (point && TurnTo(tessel::SignedAngle({0, 1}, *point)))
        onAngleChanged(tessel::Repeat(-step * current, 360));
}

bool UIRotater::TurnTo(float counterClockwise)
{
    const float steps = std::floor(counterClockwise / step);
    // Tested before current is stored, so a step of 0 leaves the dial as it was; the product
    // catches it because infinity times 0 is not a number.
    if (!std::isfinite(steps * step)) {
        LogFault(*this, "needs an angle, and a step that is not 0");
        return false;
    }
    if (std::exchange(current, steps) == steps)
        return false;
    TurnPointer();
    return true;
}

void UIRotater::TurnPointer() const
{
    if (m_Pointer)
        m_Pointer->SetEuler({0, 0, step * current});
}

void UIRotater::OnCloned(tessel::Component& copy, tessel::CopyMap&) const // its pointer is turned as ours is
{
    static_cast<UIRotater&>(copy).current = current;
}

void DescribeRotater()
{
    tessel::Describe<UIRotater, tessel::Component>("UIRotater")
        .Data("step", &UIRotater::step)
        .Data("onAngleChanged", &UIRotater::onAngleChanged)
        .Stored("pointer", &UIRotater::pointer, &UIRotater::SetPointer)
        .Method("SetAngle", &UIRotater::SetAngle);
}
