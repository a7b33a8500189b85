/*
 * Adds up the font's advances over a label's units, to tell whether it is wider than a limit or
 * where to cut it.
 */
#include "src/ui/text/effects/extend_text.h"

#include "src/ui/text/ui_localization_text.h"

#include <stdexcept>

using namespace tessel;

int64_t ExtendText::GetTextLeng(const UILocalizationText& text)
{
    int64_t sum = 0;
    for (size_t i = 0; i < text.GetText().size(); ++i)
        sum += Font::Advance(text.GetText(), i, text.GetFontSize());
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
    size_t fitting = 0;
    // The unit that goes over is in the sum but not in the count: advances of 10, 10, 10 and 20
    // against 49 leave three units.
    while (fitting < units.size() && (sum += Font::Advance(units, fitting, text.GetFontSize())) <= width)
        ++fitting;
    return units.substr(0, fitting);
}

void DescribeExtendText()
{
    Describe<ExtendText>("ExtendText").Static("StringEllipsis", &ExtendText::StringEllipsis);
}
