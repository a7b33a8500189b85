// A bar that shows a value between 0 and 1. It takes no input.
#pragma once
#include "engine/ui/ui_transform.h"

namespace tessel {

class Slider : public Component {
    REFERENCE(UiTransform, Fill) // a child that is stretched from the left edge to the value

public:
    float GetValue() const { return m_Value; }
    void SetValue(float value);
    void OnCreate() override { SetValue(m_Value); } // all fields are there now

private:
    float m_Value = 0;
};

void DescribeSlider();

} // namespace tessel
