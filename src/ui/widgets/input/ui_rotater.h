// A dial: turns its pointer after a dragging finger, in whole steps. It takes over the drags of the event listener on
// its object. Angles that it takes and tells are degrees clockwise from up.
#pragma once
#include "engine/ui/event_system.h"

class UIRotater : public tessel::Component {
public:
    using AngleChangeEvent = tessel::Event<float>;

    float step = 10;
    AngleChangeEvent onAngleChanged; // from 0 to below 360; by drags only
    tessel::Ref<tessel::Transform> pointer;

    void SetAngle(float angle);

    void OnStart() override;

private:
    void OnDrag(const tessel::PointerData& event);
    bool TurnTo(float counterClockwise); // false: it stays

    float current = 0; // whole steps
};

void DescribeRotater();
