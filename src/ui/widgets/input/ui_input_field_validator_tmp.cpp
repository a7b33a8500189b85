/*
 * Inserts typed units into a field's text one at a time, and offers the same to scripts through a
 * wrapper that converts their text.
 */
#include "src/ui/widgets/input/ui_input_field_validator_tmp.h"

#include <algorithm>

char16_t UIInputFieldValidatorTMP::Validate(std::u16string& text, int32_t& pos, char16_t ch)
{
    if (ch == 0 || ch == u'<')
        return ch;
    // With 3 units, a caret at 9 becomes 3 and ends at 4.
    pos = std::clamp(pos, 0, static_cast<int32_t>(text.size()));
    text.insert(static_cast<size_t>(pos++), 1, ch);
    return ch;
}

void DescribeInputFieldValidator()
{
    // Scripts get the unit, the text and the position.
    const auto validate = [](UIInputFieldValidatorTMP& self, std::string& text, int32_t& pos, char16_t ch) {
        // The position counts UTF-16 units, not the bytes of the script's text.
        std::u16string units = tessel::ToUtf16(text);
        ch = self.Validate(units, pos, ch);
        text = tessel::ToUtf8(units);
        return ch;
    };
    tessel::Describe<UIInputFieldValidatorTMP, tessel::InputValidator>("UIInputFieldValidatorTMP")
        .New<>()
        .Method("Validate", +validate);
}
