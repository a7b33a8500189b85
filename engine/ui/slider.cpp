/*
 * Clamps a value to 0…1 and shows it by moving the right anchor of the fill, whose upper anchor
 * stays as it is.
 */
#include "engine/ui/slider.h"

#include "engine/core/type.h"

namespace tessel {

void Slider::SetValue(float value)
{
    m_Value = Clamp01(value);
    if (m_Fill)
        m_Fill->SetAnchorMax({m_Value, m_Fill->GetAnchorMax().y});
}

void DescribeSlider()
{
    Describe<Slider, Component>("Slider")
        .Stored("Fill", &Slider::GetFill, &Slider::SetFill)
        .Stored("Value", &Slider::GetValue, &Slider::SetValue);
}

} // namespace tessel
