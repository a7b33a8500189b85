// An entry that the player selects: it tells clicks by its index and keeps its state. Stands in for the widget with styles.
#pragma once
#include "engine/ui/event_system.h"

class UISelectItem : public tessel::EventTrigger {
public:
    enum State : int32_t { normal, press, selected, disable };

    tessel::Delegate<void(int32_t itemIndex)> selectItemHandler;
    int32_t itemIndex = -1;
    bool disableWhenSelected = true; // takes no clicks then

    State GetState() const { return mState; }
    void SetState(State state);
    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnDestroy() override { selectItemHandler = nullptr; }

private:
    State mState = normal;
};

void DescribeSelectItem();
