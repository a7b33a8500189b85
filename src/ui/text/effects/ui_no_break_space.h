// Keeps the text beside it from being broken at blanks.
#pragma once
#include "engine/ui/text.h"

class UINoBreakSpace : public tessel::Component {
public:
    static constexpr char16_t no_break_space = 0xA0;

    void OnCreate() override;

private:
    void ReplaceSpaces();

    tessel::Ref<tessel::Text> tex;
};

void DescribeUINoBreakSpace();
