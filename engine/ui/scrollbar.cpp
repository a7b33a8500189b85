/*
 * Keeps a value and the handle's share of the track, and turns the place of a finger into a new
 * value. A finger and SetValue announce the value through m_OnSet before it is shown, while Show
 * only places the handle and reports a change. So an owner can answer m_OnSet by calling Show
 * without being called again.
 */
#include "engine/ui/scrollbar.h"

#include "engine/ui/canvas_group.h"

#include <cmath>

namespace tessel {

void Scrollbar::SetVertical(bool vertical)
{
    m_Vertical = vertical;
    PlaceHandle();
}

void Scrollbar::SetValue(float value)
{
    if (std::isnan(value) || Clamp01(value) == m_Value)
        return;
    m_OnSet(Clamp01(value));
    Show(value, m_Size);
}

void Scrollbar::Show(float value, float size)
{
    // Either NaN drops the whole call, as a clamp would not reliably remove it.
    if (std::isnan(value) || std::isnan(size))
        return;
    const float before = std::exchange(m_Value, Clamp01(value));
    m_Size = Clamp01(size);
    PlaceHandle();
    if (m_Value != before)
        m_OnChanged(m_Value);
}

void Scrollbar::PlaceHandle()
{
    // A bar that does not run yet only keeps its fields; OnEnable places the handle later.
    if (!m_Handle || !IsRunning())
        return;
    Vec2 least(0), most(1);
    // Value 0.5 and size 0.2 give the anchors 0.4 and 0.6; across the track they stay 0 and 1.
    least[m_Vertical] = m_Value * (1 - m_Size);
    most[m_Vertical] = least[m_Vertical] + m_Size;
    m_Handle->SetAnchorMin(least);
    m_Handle->SetAnchorMax(most);
}

void Scrollbar::OnPointer(PointerKind kind, const PointerData& event)
{
    const Transform* track = m_Handle && m_Handle->GetParent() ? m_Handle->GetParent() : GetTransform();
    const auto finger = IsPrimary(event) ? LocalPointOf(*event, *track) : std::nullopt;
    const Placement place = track->Place();
    const float length = place.m_Size[m_Vertical], way = length * (1 - m_Size);
    // A handle as long as its track has no way to go, and the division below would be by zero.
    if (!finger || way <= 0 || !CanvasGroup::IsInteractable(*GetTransform()))
        return;
    // From where the handle's middle is at the value 0.
    const float at = (*finger)[m_Vertical] + (place.m_Pivot[m_Vertical] - m_Size / 2) * length;
    if (kind == PointerKind::Down) {
        m_Grip = at - m_Value * way;
        // Held where it was gripped, the handle does not jump on the press. Its real size is
        // asked, as its least size can make it longer than its share.
        if (m_Handle && std::abs(m_Grip) <= m_Handle->GetSize()[m_Vertical] / 2)
            return;
        m_Grip = 0; // beside the handle: it comes to the finger
    }
    SetValue((at - m_Grip) / way);
}

void DescribeScrollbar()
{
    Describe<Scrollbar, Component>("Scrollbar")
        .Stored("Handle", &Scrollbar::GetHandle, &Scrollbar::SetHandle)
        .Stored("Vertical", &Scrollbar::GetVertical, &Scrollbar::SetVertical)
        .Stored("Value", &Scrollbar::GetValue, &Scrollbar::SetValue)
        .Stored("Size", &Scrollbar::GetSize, &Scrollbar::SetSize)
        .Data("OnChanged", &Scrollbar::m_OnChanged);
}

} // namespace tessel
