#include "engine/ui/text.h"

#include <algorithm>
#include <cmath>

namespace tessel {

std::vector<TextLine> Text::Break(const std::u16string& text, float width) const
{
    const float narrow = std::ceil(float(m_FontSize) * 0.5f), wide = float(m_FontSize);
    const float spacing = m_LetterSpacing * float(m_FontSize) / 100;
    std::vector<TextLine> lines;
    size_t begin = 0, lastBreak = 0; // lastBreak: where the next line may begin; not behind `begin`: nowhere yet
    float x = 0;                     // with the spacing behind the last unit

    auto close = [&](size_t end) {
        float length = 0;
        for (size_t i = begin; i < end; ++i)
            length += (text[i] < 128 ? narrow : wide) + (i > begin ? spacing : 0);
        lines.push_back({begin, end, length});
    };
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        if (unit == '\n') {
            close(i);
            begin = lastBreak = i + 1;
            x = 0;
            continue;
        }
        const float advance = unit < 128 ? narrow : wide;
        while (width > 0 && x + advance > width && unit != ' ' && i > begin) {
            const size_t next = lastBreak > begin ? lastBreak : i; // a word longer than the line is cut
            size_t end = next;
            while (end > begin && text[end - 1] == ' ')
                --end;
            close(end);
            begin = lastBreak = next;
            x = 0;
            for (size_t k = begin; k < i; ++k)
                x += (text[k] < 128 ? narrow : wide) + spacing;
        }
        x += advance + spacing;
        if (unit == ' ' || (unit >= 128 && unit != 0xA0))
            lastBreak = i + 1;
    }
    close(text.size());
    return lines;
}

float Text::WidthOf(const std::u16string& text) const
{
    float most = 0;
    for (const TextLine& line : Break(text, 0))
        most = std::max(most, line.m_Width);
    return most;
}

std::vector<TextLine> Text::GetShownLines() const
{
    const Vec2 size = GetTransform()->Place().m_Size;
    auto lines = GetLines(m_Wrap ? size.x : 0);
    while (m_Truncate && lines.size() > 1 && float(lines.size()) * float(m_FontSize) * kLineHeight > size.y)
        lines.pop_back();
    return lines;
}

float Text::GetPreferredHeight() const
{
    const float width = m_Wrap ? GetTransform()->Place().m_Size.x : 0;
    return float(GetLines(width).size()) * float(m_FontSize) * kLineHeight;
}

void DescribeText()
{
    Describe<Text, Graphic>("Text")
        .Stored("Text", &Text::GetText, &Text::SetText)
        .Stored("FontSize", &Text::GetFontSize, &Text::SetFontSize)
        .Stored("Bold", &Text::GetBold, &Text::SetBold)
        .Stored("Alignment", &Text::GetAlignment, &Text::SetAlignment)
        .Stored("LetterSpacing", &Text::GetLetterSpacing, &Text::SetLetterSpacing)
        .Stored("Wrap", &Text::GetWrap, &Text::SetWrap)
        .Stored("Truncate", &Text::GetTruncate, &Text::SetTruncate)
        .Property("PreferredWidth", &Text::GetPreferredWidth)
        .Property("PreferredHeight", &Text::GetPreferredHeight);
}

} // namespace tessel
