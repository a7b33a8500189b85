// Measures a label in the advances of the font, unit by unit; tags count as they are written.
#pragma once
#include <cstdint>
#include <string>

class UILocalizationText;

struct ExtendText {
    static int64_t GetTextLeng(const UILocalizationText& text);
    static bool StringEllipsis(UILocalizationText* text, int32_t maxWidth);           // it is wider; none throws
    static std::u16string StripLength(const UILocalizationText& text, int32_t width); // the longest start that fits
};

void DescribeExtendText();
