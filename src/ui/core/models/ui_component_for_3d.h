// Turns drags and pinches on a UI graphic into turns, shifts and zooms of the model that is shown over it.
#pragma once
#include "engine/ui/event_system.h"

class UIComponentFor3D : public tessel::EventTrigger {
public:
    tessel::Ref<tessel::Graphic> viewWidget; // stands at height 0 at every show
    bool m_isCanOperation = false;           // only the module on top takes input

    tessel::Delegate<void(tessel::Vec2)> onDrag;
    tessel::Delegate<void(float)> onPlayerScale;  // pixels that the fingers came closer
    tessel::Delegate<void(float)> onPlayerUpDown; // pixels
    void CanUpDown(bool can) { isCanUpDown = can; }
    void CanScale(bool can) { isCanScale = can; }
    void CanRot(bool can) { isCanRot = can; }
    void Reset();

    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnFrame() override;
    void OnDisable() override { m_Pressed = 0; }

private:
    void OnDrag(tessel::Vec2 delta);

    bool isCanUpDown = true, isCanScale = true, isCanRot = true;
    bool firstPress = true; // the next frame with two fingers begins a pinch
    int m_Pressed = 0;      // fingers that went down on the graphic
    tessel::Vec2 oldPosition1{0}, oldPosition2{0};
};

void DescribeUIComponentFor3D();
