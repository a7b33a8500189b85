/*
 * Turns pointer events into the pressed and selected state of a widget, tints its target by that
 * state and hands the event on to OnInput. Derived widgets override OnInput, as OnPointer is final
 * and keeps the order: state, selection, colour, then the widget's own reaction.
 */
#include "engine/ui/widgets/selectable.h"

#include "engine/ui/canvas_group.h"

namespace tessel {

void Selectable::SetInteractable(bool interactable)
{
    m_Interactable = interactable;
    ShowState();
}

bool Selectable::TakesInput() const
{
    return m_Interactable && CanvasGroup::IsInteractable(*GetTransform());
}

void Selectable::SetColors(const ColorBlock& colors)
{
    m_Colors = colors;
    ShowState();
}

void Selectable::Select()
{
    if (EventSystem* events = EventSystem::Current())
        events->SetSelected(GetOwner());
}

unsigned Selectable::PointerKinds() const
{
    return PointerKind::Down | PointerKind::Up | PointerKind::Click | PointerKind::Select | PointerKind::Deselect;
}

void Selectable::OnPointer(PointerKind kind, const PointerData& event)
{
    const bool takesInput = TakesInput();
    // Up clears the pressed state even if input was switched off during the press.
    if (kind == PointerKind::Down || kind == PointerKind::Up)
        m_Pressed = kind == PointerKind::Down && takesInput;
    if (kind == PointerKind::Select || kind == PointerKind::Deselect)
        m_Selected = kind == PointerKind::Select;
    if (kind == PointerKind::Down && takesInput)
        Select();
    ShowState();
    // Selecting may run handlers that stop this widget, hence IsRunning. Deselect passes even
    // without input, so that an input field switched off midway still ends its edit.
    if (IsRunning() && (takesInput || kind == PointerKind::Deselect))
        OnInput(kind, event);
}

void Selectable::ShowState()
{
    if (!m_Target || !IsRunning())
        return;
    // Disabled wins over pressed, and pressed over selected. A canvas group that forbids input
    // does not change the colour.
    if (!m_Interactable)
        m_Target->SetTint(m_Colors.m_Disabled);
    else if (m_Pressed)
        m_Target->SetTint(m_Colors.m_Pressed);
    else
        m_Target->SetTint(m_Selected ? m_Colors.m_Highlighted : m_Colors.m_Normal);
}

void DescribeSelectable()
{
    Describe<ColorBlock>("ColorBlock")
        .New<>()
        .Data("Normal", &ColorBlock::m_Normal)
        .Data("Highlighted", &ColorBlock::m_Highlighted)
        .Data("Pressed", &ColorBlock::m_Pressed)
        .Data("Disabled", &ColorBlock::m_Disabled);
    Describe<Selectable, Component>("Selectable")
        .Stored("Target", &Selectable::GetTarget, &Selectable::SetTarget)
        .Stored("Interactable", &Selectable::GetInteractable, &Selectable::SetInteractable)
        .Stored("Colors", &Selectable::GetColors, &Selectable::SetColors)
        .Method("Select", &Selectable::Select);
}

} // namespace tessel
