// A bar that shows a value between 0 and 1, and follows a finger. One that only shows is not Interactable.
#pragma once
#include "engine/ui/widgets/selectable.h"

namespace tessel {

class Slider : public Selectable {
    REFERENCE(UiTransform, Fill, SetValue(m_Value)) // a child that is stretched from the left edge to the value

public:
    float GetValue() const { return m_Value; }
    void SetValue(float value);

    Event<float> m_OnChanged;

    unsigned PointerKinds() const override { return Selectable::PointerKinds() | PointerKind::Drag; }
    void OnCreate() override { SetValue(m_Value); } // all fields are there now

protected:
    void OnInput(PointerKind kind, const PointerData& event) override;

private:
    float m_Value = 0;
};

void DescribeSlider();

} // namespace tessel
