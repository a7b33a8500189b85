// Text on a canvas, measured in one fixed way, so that every machine breaks it alike: a unit below 128 is half as wide
// as the font size, any other one as wide, rounded up; a line is 1.2 times as high. Units are those of UTF-16.
#pragma once
#include "engine/data/text.h" // everybody who describes such texts needs it
#include "engine/ui/graphic.h"

#include <string>

namespace tessel {

struct TextLine {
    size_t m_Begin, m_End; // in the text, without the blanks at which the line was broken
    float m_Width;
};

class Text : public Graphic {
    PROPERTY(int, FontSize, 14)
    PROPERTY(bool, Bold, false)
    PROPERTY(int, Alignment, 0)       // 0 upper left, 1 upper centre … 8 lower right
    PROPERTY(float, LetterSpacing, 0) // behind each unit but the last of a line, in hundredths of the font size
    PROPERTY(bool, Wrap, true)        // at the rectangle's width: behind U+0020 and wide units, never at U+00A0
    PROPERTY(bool, Truncate, false)   // lines that the rectangle has no room for are not shown

public:
    static constexpr float kLineHeight = 1.2f;

    virtual const std::u16string& GetText() const { return m_Text; }
    virtual void SetText(std::u16string text) { m_Text = std::move(text); }

    std::vector<TextLine> GetLines(float width) const { return Break(m_Text, width); } // 0: at line feeds only
    std::vector<TextLine> GetShownLines() const;                                       // in the present rectangle
    float GetPreferredWidth() const { return WidthOf(m_Text); }                        // unbroken
    float WidthOf(const std::u16string& text) const; // another text, written like this one
    float GetPreferredHeight() const;                // at the present width

protected:
    std::u16string m_Text;

private:
    std::vector<TextLine> Break(const std::u16string& text, float width) const;
};

void DescribeText();

} // namespace tessel
