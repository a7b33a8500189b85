#include "src/ui/text/effects/extend_text.h"

#include "src/ui/text/ui_localization_text.h"

#include <algorithm>
#include <stdexcept>

using namespace tessel;

int64_t ExtendText::GetTextLeng(const UILocalizationText& text)
{
    int64_t sum = 0;
    for (char16_t unit : text.GetText())
        sum += Font::Advance(unit, text.GetFontSize());
    return sum;
}

bool ExtendText::StringEllipsis(UILocalizationText* text, int32_t maxWidth)
{
    if (!text)
        throw std::invalid_argument("ExtendText.StringEllipsis: there is no text");
    return GetTextLeng(*text) > maxWidth;
}

std::u16string ExtendText::StripLength(const UILocalizationText& text, int32_t width)
{
    const std::u16string& units = text.GetText();
    int64_t sum = 0;
    const auto over = std::ranges::find_if(
        units, [&](char16_t unit) { return (sum += Font::Advance(unit, text.GetFontSize())) > width; });
    return {units.begin(), over};
}

void DescribeExtendText()
{
    Describe<ExtendText>("ExtendText").Static("StringEllipsis", &ExtendText::StringEllipsis);
}
