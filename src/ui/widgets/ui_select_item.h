// An entry that the player selects: it tells of clicks and keeps its state. Stands in for the widget with styles and
// groups.
#pragma once
#include "engine/ui/event_system.h"

class UISelectItem : public tessel::EventTrigger {
public:
    enum State : int32_t { normal, press, selected, disable };
    PROPERTY(State, State, normal)

    tessel::Delegate<void(int32_t itemIndex)> selectItemHandler; // -1: it is in no group
    bool disableWhenSelected = true;                             // takes no clicks then

    void OnPointer(tessel::PointerKind kind, const tessel::PointerData& event) override;
    void OnDestroy() override { selectItemHandler = nullptr; }
};

void DescribeSelectItem();
