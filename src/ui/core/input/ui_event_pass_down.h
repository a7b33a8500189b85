// Lies over other objects and hands its clicks to the two front-most below it.
#pragma once
#include "engine/ui/event_system.h"

class UIEventPassDown : public tessel::Component, public tessel::IPointerHandler {
public:
    // Down and Up do nothing, but make this object the target of the press, so that the click comes here.
    unsigned PointerKinds() const override;
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;

    void PassEvent(const tessel::PointerData& event, tessel::PointerKind kind);
    // To this one object, after a tenth of a second of game time.
    static tessel::Routine PassEvent_coroutine(tessel::Ref<tessel::SceneObject> go, tessel::PointerData event,
                                               tessel::PointerKind kind);
};

void DescribeUIEventPassDown();
