// Hands the changes of the toggle on its object to a script function.
#pragma once
#include "engine/core/delegate.h"
#include "engine/scene/component.h"

class K4VToggle : public tessel::Component {
public:
    // A function takes the place of all the toggle's listeners, those of others too; none removes only this one.
    void OnValueChanged(tessel::Delegate<void(bool)> onValueChanged);
    void OnValueChanged(bool selected);

    void OnDestroy() override { m_OnValueChanged = nullptr; }

private:
    tessel::Delegate<void(bool)> m_OnValueChanged;
};

void DescribeK4VToggle();
