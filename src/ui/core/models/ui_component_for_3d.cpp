/*
 * Pointer events count the fingers that went down on the graphic and pass on one-finger drags,
 * while the frame callback reads the touches itself and reports pinches. Both share m_Pressed: a
 * pinch is followed only while a press that began on the graphic lasts. Results leave through the
 * delegates, and none leave while m_isCanOperation is false.
 */
#include "src/ui/core/models/ui_component_for_3d.h"

#include "engine/device/input.h"
#include "engine/ui/graphic.h"

using tessel::Input;
using tessel::PointerKind;
using tessel::Vec2;

void UIComponentFor3D::Reset()
{
    if (!viewWidget)
        return;
    const tessel::Vec3 at = viewWidget->GetTransform()->GetLocalPosition();
    viewWidget->GetTransform()->SetLocalPosition({at.x, 0, at.z});
}

void UIComponentFor3D::OnPointer(PointerKind kind, const tessel::PointerData& event)
{
    if (kind == PointerKind::Down)
        ++m_Pressed;
    else if (kind == PointerKind::Up)
        m_Pressed = std::max(0, m_Pressed - 1);
    else if (kind == PointerKind::Drag && m_isCanOperation && Input::GetTouchCount() <= 1)
        OnDrag(event->m_Delta);
}

void UIComponentFor3D::OnDrag(Vec2 delta)
{
    const float dx = std::abs(delta.x), dy = std::abs(delta.y);
    // Turning wins near the diagonal: (5, 6) turns since 5 >= 6 - 2, while (5, 8) shifts.
    if (dx >= dy - 2 || dy < 1) {
        if (isCanRot && onDrag)
            onDrag(delta);
    } else if (isCanUpDown && onPlayerUpDown) {
        onPlayerUpDown(delta.y);
    }
}

void UIComponentFor3D::OnFrame()
{
    if (!m_isCanOperation)
        return;
    if (Input::GetTouchCount() < 2) {
        firstPress = true;
        return;
    }
    if (m_Pressed == 0 || !isCanScale)
        return;
    const tessel::Touch first = Input::GetTouch(0), second = Input::GetTouch(1);
    const auto hasMoved = [](const tessel::Touch& touch) { return touch.m_Phase == tessel::TouchPhase::Moved; };
    // A beginning only stores the positions, so a pinch never starts with a jump from old ones.
    const bool begins = std::exchange(firstPress, false) || second.m_Phase == tessel::TouchPhase::Began;
    if (!begins && !(hasMoved(first) && hasMoved(second)))
        return;
    // Fingers that were 200 apart and are now 180 apart report 20.
    if (!begins && onPlayerScale)
        onPlayerScale(glm::distance(oldPosition1, oldPosition2) - glm::distance(first.m_Position, second.m_Position));
    oldPosition1 = first.m_Position;
    oldPosition2 = second.m_Position;
}

void DescribeUIComponentFor3D()
{
    tessel::Describe<UIComponentFor3D, tessel::Component>("UIComponentFor3D")
        .Data("viewWidget", &UIComponentFor3D::viewWidget);
}
