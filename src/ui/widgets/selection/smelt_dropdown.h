// A drop-down that tells when its list opens and closes.
#pragma once
#include "engine/ui/widgets/dropdown.h"

class SmeltDropdown : public tessel::Dropdown {
public:
    tessel::Event<> onShow, onHide;

protected:
    void OnOpen() override { onShow(); }
    void OnClose() override { onHide(); }
};

inline void DescribeSmeltDropdown()
{
    tessel::Describe<SmeltDropdown, tessel::Dropdown>("SmeltDropdown")
        .Data("onShow", &SmeltDropdown::onShow)
        .Data("onHide", &SmeltDropdown::onHide);
}
