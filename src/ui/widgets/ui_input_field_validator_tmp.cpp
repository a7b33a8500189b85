/*
 * Puts a character into the text at the caret and moves the caret past it; a zero or '<' is
 * answered without being inserted.
 */
#include "src/ui/widgets/ui_input_field_validator_tmp.h"

#include "engine/core/type.h"

#include <algorithm>

char16_t UIInputFieldValidatorTMP::Validate(std::u16string& text, int32_t& pos, char16_t ch) const
{
    if (ch == 0 || ch == u'<')
        return ch;
    // Inserting beyond the end would throw.
    pos = std::clamp(pos, 0, static_cast<int32_t>(text.size()));
    text.insert(static_cast<size_t>(pos++), 1, ch);
    return ch;
}

void DescribeInputFieldValidator()
{
    tessel::Describe<UIInputFieldValidatorTMP, tessel::DataAsset>("UIInputFieldValidatorTMP");
}
