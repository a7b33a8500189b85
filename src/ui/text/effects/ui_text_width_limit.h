// Whenever it is enabled, makes the text beside it as wide as it would like to be, up to a limit.
#pragma once
#include "engine/scene/component.h"

class UITextWidthLimit : public tessel::Component {
public:
    void OnEnable() override;

    float maxWidth = 200;
};

void DescribeUITextWidthLimit();
