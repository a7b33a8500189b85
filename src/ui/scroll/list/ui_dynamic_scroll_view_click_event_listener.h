// A list puts one on its scroll bar, to know while the player holds it.
#pragma once
#include "engine/ui/event_system.h"

class UIDynamicScrollViewClickEventListener : public tessel::Component, public tessel::IPointerHandler {
public:
    using Handler = tessel::Delegate<void(tessel::SceneObject*)>;

    static UIDynamicScrollViewClickEventListener* Get(tessel::SceneObject& obj); // adds one when there is none

    void SetClickEventHandler(Handler handler) { mClickedHandler = std::move(handler); }
    void SetDoubleClickEventHandler(Handler handler) { mDoubleClickedHandler = std::move(handler); } // the second only
    void SetPointerDownHandler(Handler handler) { mOnPointerDownHandler = std::move(handler); }
    void SetPointerUpHandler(Handler handler) { mOnPointerUpHandler = std::move(handler); }
    bool IsPressd() const { return mIsPressed; }

    unsigned PointerKinds() const override;
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnDisable() override { mIsPressed = false; } // a hidden bar does not hear the release

private:
    Handler mClickedHandler, mDoubleClickedHandler, mOnPointerDownHandler, mOnPointerUpHandler;
    bool mIsPressed = false;
};
