/*
 * Turns two moving fingers into a pinch distance and answers questions about the pointer. Update
 * compares the distance between the fingers with the one before their last move, and calls at most
 * one of the two bound listeners. The helpers keep no state: they read the input device and the
 * event system at the moment of the call.
 */
#include "src/ui/core/input/input_manager.h"

#include "engine/device/input.h"
#include "engine/ui/event_system.h"

using tessel::Input;

void InputManager::Update()
{
    if (Input::GetTouchCount() != 2)
        return;
    const tessel::Touch first = Input::GetTouch(0), second = Input::GetTouch(1);
    if (first.m_Phase != tessel::TouchPhase::Moved || second.m_Phase != tessel::TouchPhase::Moved)
        return;
    const float now = glm::distance(first.m_Position, second.m_Position);
    // Taking the deltas off gives the places before the move: fingers now at x 100 and 300 that
    // moved by 10 and -10 were at 90 and 310, so 220 shrank to 200 and pinch-in gets 20.
    const float before = glm::distance(first.m_Position - first.m_Delta, second.m_Position - second.m_Delta);
    if (now < before && m_OnPinchIn)
        m_OnPinchIn(before - now);
    else if (now > before && m_OnPinchOut)
        m_OnPinchOut(now - before);
}

std::vector<tessel::Vec3> InputHelper::LastFramePositionArray()
{
    return {tessel::Vec3(Input::GetMousePosition(), 0)};
}

bool InputHelper::IsPointerOverGameObject()
{
    auto* events = tessel::EventSystem::Current();
    // The count is tested before touch 0 is read; no touch, or two, gives false.
    return events && Input::GetTouchCount() == 1 && events->IsOverUi(Input::GetTouch(0).m_Finger);
}

void InputHelper::RaycastUI(tessel::Vec2 screenPoint, std::vector<tessel::SceneObject*>& hits)
{
    if (tessel::EventSystem::Current())
        for (auto& hit : tessel::EventSystem::HitsAt(screenPoint))
            hits.push_back(hit.m_Object.Get());
}

void DescribeInput()
{
    using Self = std::optional<InputHelper>; // scripts ask the class, or one that they made
    tessel::Describe<InputHelper>("InputHelper")
        .New<>()
        .Static(
            "LastFramePositionArray", +[](Self /*self*/) { return InputHelper::LastFramePositionArray(); },
            tessel::Defaults(nullptr))
        .Static(
            "IsPointerOverGameObject", +[](Self /*self*/) { return InputHelper::IsPointerOverGameObject(); },
            tessel::Defaults(nullptr));
}
