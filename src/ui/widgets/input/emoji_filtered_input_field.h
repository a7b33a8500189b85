// An input field that drops every typed unit that matches one of its patterns: at first those that keep emoji out.
#pragma once
#include "engine/data/pattern.h"
#include "engine/ui/widgets/input_field.h"

class EmojiFilteredInputField : public tessel::InputField {
public:
    void AddPatterns(const std::u16string& s); // a faulty one throws, and the list stays
    void ClearPatterns(const std::u16string& /*s*/) { patterns.clear(); }
    char16_t MyOnValidateInput(const std::u16string& text, int32_t charIndex, char16_t addedChar); // 0: refused
    bool BEmoji(const std::u16string& s) const;

    void OnCreate() override;

private:
    std::vector<tessel::Pattern> patterns;
};

void DescribeEmojiFilteredInputField();
