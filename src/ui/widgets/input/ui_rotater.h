// A dial: turns its pointer after a dragging finger, in whole steps. It takes over the drags of the event listener on
// its object. Angles that it takes and tells are degrees clockwise from up.
#pragma once
#include "engine/ui/event_system.h"

class UIRotater : public tessel::Component {
public:
    using AngleChangeEvent = tessel::Event<float>;

    float step = 10;
    AngleChangeEvent onAngleChanged; // from 0 to below 360; by drags only

    tessel::Transform* pointer() const { return m_Pointer.Get(); }
    void SetPointer(tessel::Transform* hand);
    void SetAngle(float angle);

    void OnStart() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;

private:
    void OnDrag(const tessel::PointerData& event);
    bool TurnTo(float counterClockwise); // false: it stays
    void TurnPointer() const;

    tessel::Ref<tessel::Transform> m_Pointer;
    float current = 0; // whole steps
};

void DescribeRotater();
