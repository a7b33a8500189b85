/*
 * Filters typing through a list of patterns: OnCreate fills it and hooks MyOnValidateInput into
 * the field, which asks BEmoji about one unit at a time. Scripts may add patterns or clear the
 * list, the first ones included.
 */
#include "src/ui/widgets/input/emoji_filtered_input_field.h"

#include <algorithm>
#include <stdexcept>

void EmojiFilteredInputField::AddPatterns(const std::u16string& s)
{
    std::string reason;
    auto pattern = tessel::Pattern::Compile(s, tessel::Pattern::None, &reason);
    // Thrown before the list is touched, so the earlier patterns go on working.
    if (!pattern)
        throw std::invalid_argument("EmojiFilteredInputField: \"" + tessel::ToUtf8(s) + "\" is no pattern: " + reason);
    patterns.push_back(std::move(*pattern));
}

char16_t EmojiFilteredInputField::MyOnValidateInput(const std::u16string&, int32_t, char16_t addedChar)
{
    // A character of two surrogates comes here as two calls, each with half of it.
    return BEmoji(std::u16string(1, addedChar)) ? u'\0' : addedChar;
}

bool EmojiFilteredInputField::BEmoji(const std::u16string& s) const
{
    // Whoever adds patterns counts on a character outside the basic plane being two surrogates, as when it is typed.
    const auto isFound = [&](std::u16string_view text) {
        return std::ranges::any_of(patterns, [&](const tessel::Pattern& pattern) { return pattern.IsFoundIn(text); });
    };
    // Surrogates run from D800 to DFFF, so their top five bits are the same. A whole pair reads as
    // one character, which \p{Cs} does not match; its halves, taken alone, do.
    return isFound(s) || std::ranges::any_of(s, [&](char16_t unit) {
               return (unit & 0xF800) == 0xD800 && isFound({&unit, 1});
           });
}

void EmojiFilteredInputField::OnCreate()
{
    // Surrogates, private use, unassigned, dingbats.
    for (const char16_t* pattern : {uR"(\p{Cs})", uR"(\p{Co})", uR"(\p{Cn})", uR"([\u2702-\u27B0])"})
        AddPatterns(pattern);
    // From here on typing is filtered.
    m_OnValidate = {this, &EmojiFilteredInputField::MyOnValidateInput};
}

void DescribeEmojiFilteredInputField()
{
    tessel::Describe<EmojiFilteredInputField, tessel::InputField>("EmojiFilteredInputField")
        .Method("AddPatterns", &EmojiFilteredInputField::AddPatterns)
        .Method("ClearPatterns", &EmojiFilteredInputField::ClearPatterns);
}
