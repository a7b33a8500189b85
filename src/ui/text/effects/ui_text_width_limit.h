// Whenever it is enabled, makes the text beside it as wide as it would like to be, up to a limit.
#pragma once
#include "engine/ui/text.h"

class UITextWidthLimit : public tessel::Component {
public:
    void OnEnable() override;
    void OnStart() override;

    float maxWidth = 200;

private:
    void Fit();

    tessel::Ref<tessel::Text> _txt;
    bool m_HasKey = false; // the text stands behind it in the template, and was still to be looked up
};

void DescribeUITextWidthLimit();
