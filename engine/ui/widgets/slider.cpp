/*
 * Keeps a value from 0 to 1, stretches the fill to it and sets it from the finger's place along
 * the bar.
 */
#include "engine/ui/widgets/slider.h"

#include <cmath>

namespace tessel {

void Slider::SetValue(float value)
{
    // NaN becomes 0, as it would differ from itself and tell of a change each time.
    const float before = std::exchange(m_Value, std::isnan(value) ? 0 : Clamp01(value));
    if (m_Fill)
        m_Fill->SetAnchorMax({m_Value, m_Fill->GetAnchorMax().y});
    if (m_Value != before)
        m_OnChanged(m_Value);
}

void Slider::OnInput(PointerKind kind, const PointerData& event)
{
    if (kind != PointerKind::Down && kind != PointerKind::Drag)
        return;
    const Rect bar = RectOf(GetTransform()->Place());
    // On a bar 400 wide, a point 100 from its left edge gives 0.25.
    if (const auto point = LocalPointOf(*event, *GetTransform()); point && bar.width > 0)
        SetValue((point->x - bar.x) / bar.width);
}

void DescribeSlider()
{
    Describe<Slider, Selectable>("Slider")
        .Stored("Fill", &Slider::GetFill, &Slider::SetFill)
        .Stored("Value", &Slider::GetValue, &Slider::SetValue)
        .Data("OnChanged", &Slider::m_OnChanged);
}

} // namespace tessel
