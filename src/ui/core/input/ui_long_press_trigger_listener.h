// Tells a press that is held from a click: after the threshold, in game time, it is a long press and ends without one.
#pragma once
#include "src/ui/core/input/ui_event_trigger_listener.h"

class UILongPressTriggerListener : public tessel::Component, public tessel::IPointerHandler {
public:
    static UILongPressTriggerListener* Get(tessel::SceneObject* go); // adds one when there is none; none: none
    void Init(float longPressThreshold) { _longPressThreshold = longPressThreshold; }
    bool IsLongPress() const { return m_IsLongPress; } // until the next press

    UIEventTriggerListener::DelegateGameObject onClick, onLongPress, onLongPressEnd;
    tessel::Event<bool> onApplicationFocus;
    float _longPressThreshold = 0.5f; // seconds

    unsigned PointerKinds() const override;
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnFrame() override;
    void OnFocus(bool focused) override { onApplicationFocus(focused); }
    void OnDisable() override;

private:
    void EndLongPress();

    bool mIsPointerDown = false, m_IsLongPress = false;
    bool m_AwaitsEnd = false; // also while the finger is beside the object
    double mPressStartedTime = 0;
    tessel::PointerData m_Press; // long only while it may still click: a scroll takes that away
};

void DescribeUILongPressTriggerListener();
