// Lets a text input field take whatever the player types, except what would begin a tag.
#pragma once
#include "engine/ui/widgets/input_field.h"

class UIInputFieldValidatorTMP : public tessel::InputValidator {
public:
    // Inserts the unit at the caret, which moves behind it; 0 and "<" are left out. Answers the unit in any case.
    char16_t Validate(std::u16string& text, int32_t& pos, char16_t ch) override;
};

void DescribeInputFieldValidator();
