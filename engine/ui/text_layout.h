// Breaks a text into lines and gives its units their quads. Positions count UTF-16 units, tags included.
//
// A quad for each visible unit in text order (both halves of a pair), none for U+0020, line breaks and tags; then one
// for each mark. Second halves and accents of their own lie over the letter before them. A text that is cut has fewer,
// but a cut mark keeps an empty one, and so does a soft hyphen that ends no line. Who needs the quad of a position asks
// GetGlyphs.
#pragma once
#include "engine/ui/text_markup.h"
#include "engine/ui/vertex_list.h"

namespace tessel {

struct TextSettings {
    Rect m_Rect;
    TextLook m_Look;
    int m_Alignment = 0;       // 0 upper left, 1 upper centre … 8 lower right
    float m_LetterSpacing = 0; // behind each letter but the last of a line, in hundredths of the font size
    bool m_Wrap = true;        // at the rectangle's width, where Unicode allows it; a mark is an object in the text
    bool m_Truncate = false;   // lines that the rectangle has no room for are cut, but never the first
    bool m_Markup = true;
    int m_MaxVisible = 99999; // letters, blanks and marks behind so many are cut; they keep their room
};

struct TextLine {
    size_t m_Begin = 0, m_End = 0; // without the blanks at which it was broken
    float m_Width = 0, m_Height = 0, m_Bottom = 0;
};

struct Glyph {
    float m_Width = 0; // 0: a line break, part of a tag, or over the letter before; a mark's is that of its first unit
    float m_Left = 0;
    int m_Quad = -1;
    int m_Line = -1; // -1: not shown
};

class TextLayout {
public:
    void Populate(std::u16string_view text, const TextSettings& settings);

    // The second texture coordinate of a letter's vertices tells what is drawn there: (code point, FontStyle). The code
    // point is 0 in marks and in the second half of a pair.
    const VertexList& GetVertices() const { return m_Vertices; }
    const std::vector<Glyph>& GetGlyphs() const { return m_Glyphs; }  // one a unit
    const std::vector<TextLine>& GetLines() const { return m_Lines; } // the shown ones
    const std::vector<TextLink>& GetLinks() const { return m_Links; }
    std::vector<Rect> BoxesOf(size_t begin, size_t end) const; // around the quads of these units, one a line
    size_t PositionAt(Vec2 point) const;                       // the nearest one in the nearest line

    static float PreferredWidth(std::u16string_view text, TextSettings settings);  // broken at line feeds only
    static float PreferredHeight(std::u16string_view text, TextSettings settings); // at the rectangle's width, uncut

private:
    VertexList m_Vertices;
    std::vector<Glyph> m_Glyphs;
    std::vector<TextLine> m_Lines;
    std::vector<TextLink> m_Links;
};

} // namespace tessel
