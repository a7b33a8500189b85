#include "src/ui/widgets/input/ui_rotater.h"

#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/ui/core/input/ui_event_trigger_listener.h"

#include <cmath>

void UIRotater::SetAngle(float angle)
{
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
    if (point && TurnTo(tessel::SignedAngle({0, 1}, *point)))
        onAngleChanged(tessel::Repeat(-step * current, 360));
}

bool UIRotater::TurnTo(float counterClockwise)
{
    const float steps = std::floor(counterClockwise / step);
    if (!std::isfinite(steps * step)) {
        LogFault(*this, "needs an angle, and a step that is not 0");
        return false;
    }
    if (std::exchange(current, steps) == steps)
        return false;
    if (pointer)
        pointer->SetEuler({0, 0, step * steps});
    return true;
}

void DescribeRotater()
{
    tessel::Describe<UIRotater, tessel::Component>("UIRotater")
        .Data("step", &UIRotater::step)
        .Data("onAngleChanged", &UIRotater::onAngleChanged)
        .Data("pointer", &UIRotater::pointer)
        .Method("SetAngle", &UIRotater::SetAngle);
}
