// An entry that the player selects: it tells of clicks, in every state, and keeps its state. Its look is the business
// of a UISelectItemState beside it.
#pragma once
#include "engine/ui/event_system.h"

class UISelectItem : public tessel::EventTrigger {
public:
    enum State : int32_t { normal, press, selected, disable };
    struct StateConvStr {
        static const char* Conv(State state); // "disable" for whatever is no other state
    };
    using OnSelectItemTriggerHandler = tessel::Delegate<void(int32_t curItemIndex)>;
    using OnStateChange = tessel::Delegate<void(State state)>;

    OnSelectItemTriggerHandler selectItemHandler;
    OnStateChange onStateChange;     // also when the state is set to what it was
    bool disableWhenSelected = true; // by switching off the collider on its object
    bool disableWhenDisable = true;
    bool isColliderItem = true; // else it ignores clicks and presses

    State state() const { return mState; }
    void SetState(State stateValue); // a disabled one cannot be selected
    int32_t itemIndex() const { return mItemIndex; }
    void SetItemIndex(int32_t index);
    void CheckState(); // a normal one without a collider that is on becomes disabled

    void OnPointerClick(const tessel::PointerData& event);
    void OnPress(bool isPressed);

    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override;
    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void OnInit() {} // before the first use
    virtual void OnSelecedHandler(bool /*select*/) {}
    virtual void OnPressHandler() {}
    virtual void OnDisableHandler() {}

private:
    void InitOnce();
    void SwitchCollider(bool on);

    int32_t mItemIndex = -1; // in its group
    State mState = normal;
    bool mInit = false;
    bool m_CheckIsDue = false; // a template has given the index
};

void DescribeSelectItem();
