/*
 * Turns a text into lines, quads and a record for each of its UTF-16 units. Populate reads the
 * markup into units, lets Break cut them into lines and Truncate drop those that do not fit, and
 * then places what is left. Units, glyphs and text share one index, which links, carets and boxes
 * rely on. The preferred sizes go through the same Break, so what is measured agrees with what is
 * drawn.
 */
#include "engine/ui/text_layout.h"

#include "engine/data/letters.h"

#include <algorithm>

namespace tessel {

namespace {

using Kind = MarkedText::Kind;
using Units = std::vector<MarkedText::Unit>;

constexpr float kBelowBaseline = 0.25f; // of a line's height: letters of several sizes stand on one baseline
constexpr char16_t kSoftHyphen = 0xAD;  // shows only where it ends a line, and has a width only there
constexpr float kLineTolerance = 0.01f; // a rectangle made from a preferred size holds its text, however it was rounded

// The spacing is in hundredths of the text's own font size, whatever sizes its tags set: 10 at
// size 30 adds 3 units.
float SpacingOf(const TextSettings& settings)
{
    return settings.m_LetterSpacing * float(settings.m_Look.m_Size) / 100;
}

bool TakesRoom(const MarkedText::Unit& unit)
{
    return unit.m_Kind != Kind::Hidden && unit.m_Kind != Kind::LineFeed;
}

// A letter without a width is drawn over the one before it and takes no spacing; a soft hyphen
// inside a line is such a case.
bool LiesOverLetter(const MarkedText::Unit& unit)
{
    return unit.m_Kind == Kind::Letter && unit.m_Width == 0;
}

// The width that a soft hyphen takes when the line ends behind it.
float HyphenAt(std::u16string_view text, const Units& units, size_t end)
{
    // Looks at the unit in front of `end`, so `end` must be above 0.
    return text[end - 1] == kSoftHyphen ? float(Font::Advance(u"-", 0, units[end - 1].m_Look.m_Size)) : 0;
}

TextLine Measure(const Units& units, size_t begin, size_t end, const TextSettings& settings)
{
    TextLine line{begin, end};
    bool any = false;
    for (size_t i = begin; i < end; ++i)
        if (TakesRoom(units[i]) && !LiesOverLetter(units[i])) {
            // Spacing stands only between units: three of 10 with a spacing of 2 are 34 wide.
            line.m_Width += units[i].m_Width + (std::exchange(any, true) ? SpacingOf(settings) : 0);
            line.m_Height = std::max(line.m_Height, units[i].m_Height);
        }
    // An empty line keeps the height of the text's own size, so blank lines do not collapse.
    if (!any)
        line.m_Height = float(settings.m_Look.m_Size) * MarkedText::kLineHeight;
    return line;
}

// Where a line may begin in the paragraph [begin, end). Tags break no word, and belong to what follows them.
std::vector<size_t> FindBreaks(std::u16string_view text, const Units& units, size_t begin, size_t end)
{
    // The object replacement character stands in for a mark, so that the search for breaks sees
    // something in its place.
    constexpr char16_t kObject = 0xFFFC;
    std::u16string shown;
    std::vector<size_t> places;
    for (size_t i = begin; i < end; ++i)
        if (TakesRoom(units[i])) {
            shown += units[i].m_Kind == Kind::Mark ? kObject : text[i];
            places.push_back(i);
        }
    std::vector<size_t> breaks = FindLineBreaks(shown);
    // From places in `shown` back to places in the text. After a letter, a blank and a tag of
    // three units, the break at 2 stays 2, where the tag begins, and does not become 5; so the tag
    // goes to the new line.
    for (size_t& at : breaks)
        at = places[at - 1] + 1;
    return breaks;
}

// Fills each line as far as it goes. `x` is the width used since the line's begin, and `lastBreak`
// the latest place where the line may end. When a unit does not fit, the line ends there and the
// units behind that place are carried over with their width.
void BreakParagraph(std::u16string_view text, Units& units, size_t begin, size_t end, const TextSettings& settings,
                    std::vector<TextLine>& lines)
{
    const float room = settings.m_Rect.width + kLineTolerance;
    const std::vector<size_t> breaks = FindBreaks(text, units, begin, end);
    auto nextBreak = breaks.begin();
    size_t lastBreak = begin;  // not behind `begin`: nowhere yet
    float x = 0, xAtBreak = 0; // with the spacing behind the last unit
    const auto endLine = [&](size_t next, float xAtNext) {
        // Blanks and tags at the end of a broken line do not count for its width, which would
        // otherwise shift centred and right-aligned lines. They belong to no line, as the next one
        // begins behind them.
        size_t lineEnd = next;
        while (lineEnd > begin &&
               (units[lineEnd - 1].m_Kind == Kind::Blank || units[lineEnd - 1].m_Kind == Kind::Hidden))
            --lineEnd;
        // Gives the soft hyphen its width in the units themselves, so it must happen before the
        // line is measured; Populate reads the same width later.
        if (const float hyphen = HyphenAt(text, units, next); xAtNext + hyphen <= room)
            units[next - 1].m_Width += hyphen;
        lines.push_back(Measure(units, begin, lineEnd, settings));
        begin = lastBreak = next;
        x -= xAtNext;
    };
    for (size_t i = begin; i < end; ++i) {
        if (nextBreak != breaks.end() && *nextBreak == i) {
            ++nextBreak;
            const float hyphen = HyphenAt(text, units, i);
            // The hyphen needs room too. With room for 100, a break at 40, `x` at 95 and a hyphen
            // of 10, the line ends at 40; `x` becomes 55, and the hyphen's place can now be noted
            // as a break.
            while (hyphen > 0 && lastBreak > begin && x + hyphen > room)
                endLine(lastBreak, xAtBreak);
            if (hyphen == 0 || (x > 0 && x + hyphen <= room)) {
                lastBreak = i;
                xAtBreak = x;
            }
        }
        const MarkedText::Unit& unit = units[i];
        if (!TakesRoom(unit) || LiesOverLetter(unit))
            continue;
        // Blanks never start a new line; they may hang over the edge. After ending at a break the
        // carried part can still be too long, and is then cut right before this unit. The test for
        // `x > 0` lets a unit wider than the whole line stand alone instead of looping forever.
        while (unit.m_Kind != Kind::Blank && x > 0 && x + unit.m_Width > room)
            if (lastBreak > begin)
                endLine(lastBreak, xAtBreak);
            else
                endLine(i, x); // a word longer than the line
        x += unit.m_Width + SpacingOf(settings);
    }
    lines.push_back(Measure(units, begin, end, settings));
}

std::vector<TextLine> Break(std::u16string_view text, Units& units, const TextSettings& settings)
{
    const bool wraps = settings.m_Wrap && settings.m_Rect.width > 0;
    std::vector<TextLine> lines;
    // Running up to and including the size gives an empty text one line, and a text that ends in a
    // line feed an empty last line.
    for (size_t begin = 0, end = 0; begin <= units.size(); begin = end + 1) {
        for (end = begin; end < units.size() && units[end].m_Kind != Kind::LineFeed;)
            ++end;
        const TextLine whole = Measure(units, begin, end, settings);
        if (wraps && whole.m_Width > settings.m_Rect.width + kLineTolerance)
            BreakParagraph(text, units, begin, end, settings, lines);
        else
            lines.push_back(whole);
    }
    return lines;
}

// Answers the height of the lines that stay.
float Truncate(std::vector<TextLine>& lines, const TextSettings& settings)
{
    float height = 0;
    for (size_t i = 0; i < lines.size(); height += lines[i++].m_Height)
        if (settings.m_Truncate && i > 0 && height + lines[i].m_Height > settings.m_Rect.height + kLineTolerance) {
            lines.resize(i);
            break;
        }
    return height;
}

Quad QuadOf(const MarkedText::Unit& unit, float width, Vec2 bottomLeft, char32_t code)
{
    auto corner = [&](float right, float up) {
        Vertex vertex{{bottomLeft.x + right * width, bottomLeft.y + up * unit.m_Height, 0}, unit.m_Look.m_Color};
        vertex.m_Uv[0] = {right, up};
        vertex.m_Uv[1] = {float(code), float(unit.m_Look.m_Style)};
        return vertex;
    };
    // From the upper left clockwise. BoxesOf relies on corner 1 being the upper right and corner 3
    // the lower left.
    return {corner(0, 1), corner(1, 1), corner(1, 0), corner(0, 0)};
}

} // namespace

void TextLayout::Populate(std::u16string_view text, const TextSettings& settings)
{
    MarkedText marked = MarkedText::Read(text, settings.m_Look, settings.m_Markup);
    Units& units = marked.m_Units;
    m_Links = std::move(marked.m_Links);
    m_Lines = Break(text, units, settings);
    m_Glyphs.assign(text.size(), {});
    m_Vertices.Clear();

    const Rect& rect = settings.m_Rect;
    const int alignment = std::clamp(settings.m_Alignment, 0, 8), across = alignment % 3, down = alignment / 3;
    // The top of the first line, with y pointing up; each line then lowers it by its height.
    // Alignment 7 is across 1 and down 2, lower centre. Truncate must run here, before the spare
    // height is known and the lines are walked.
    float bottom = rect.YMax() - (rect.height - Truncate(m_Lines, settings)) * float(down) / 2;
    std::vector<Vec2> shownMarks; // their bottom left corners
    int visible = 0;
    for (size_t number = 0; number < m_Lines.size(); ++number) {
        TextLine& line = m_Lines[number];
        float x = rect.x + (rect.width - line.m_Width) * float(across) / 2;
        float left = x, width = 0; // of the last letter
        bottom -= line.m_Height;
        line.m_Bottom = bottom;
        // Blanks and marks count as visible too. Units that are not reached keep the glyph they
        // were given above, without line or quad.
        for (size_t i = line.m_Begin; i < line.m_End && visible < settings.m_MaxVisible; ++i) {
            const MarkedText::Unit& unit = units[i];
            if (!TakesRoom(unit))
                continue;
            if (!LiesOverLetter(unit)) {
                left = x;
                width = unit.m_Width;
                x += width + SpacingOf(settings);
            }
            const float spare = line.m_Height - unit.m_Height;
            if (unit.m_Kind == Kind::Mark) {
                // Marks are centred in the height of the line, while letters stand on the
                // baseline. A letter 20 high in a line of 40 is raised by 5, a quarter of the
                // spare 20; its baseline is then 5 + 5 = 10 up, just as for a letter of the full
                // height.
                shownMarks.emplace_back(left, bottom + spare / 2);
            } else if (unit.m_Kind == Kind::Letter) {
                m_Glyphs[i].m_Quad = m_Vertices.QuadCount();
                // An unseen soft hyphen gets a quad without width; other letters without a width
                // take that of the letter below them.
                const bool isUnseen = text[i] == kSoftHyphen && unit.m_Width == 0;
                m_Vertices.AddQuad(
                    QuadOf(unit, isUnseen ? 0 : width, {left, bottom + spare * kBelowBaseline}, LetterAt(text, i)));
            }
            m_Glyphs[i].m_Left = left;
            m_Glyphs[i].m_Line = int(number);
            ++visible;
        }
    }

    // The quads of the marks follow all those of the letters, one for each mark and an empty one
    // if it is not shown. Lines and visible units are cut only from the end, so the shown marks
    // are the first ones and counting is enough to pair them.
    size_t mark = 0;
    for (size_t i = 0; i < units.size(); ++i) {
        m_Glyphs[i].m_Width = units[i].m_Width;
        if (units[i].m_Kind != Kind::Mark)
            continue;
        m_Glyphs[i].m_Quad = m_Vertices.QuadCount();
        m_Vertices.AddQuad(mark < shownMarks.size() ? QuadOf(units[i], units[i].m_Width, shownMarks[mark++], 0)
                                                    : Quad());
    }
}

std::vector<Rect> TextLayout::BoxesOf(size_t begin, size_t end) const
{
    std::vector<Rect> boxes;
    int line = -1;
    for (size_t i = begin; i < std::min(end, m_Glyphs.size()); ++i) {
        const Glyph& glyph = m_Glyphs[i];
        if (glyph.m_Quad < 0 || glyph.m_Line < 0)
            continue;
        Vec2 least = m_Vertices.Get(4 * glyph.m_Quad + 3).m_Position;
        Vec2 most = m_Vertices.Get(4 * glyph.m_Quad + 1).m_Position;
        // Units on the same line are joined into one box, which thus also covers the blanks
        // between them; a new line begins a new box.
        if (std::exchange(line, glyph.m_Line) == glyph.m_Line) {
            least = glm::min(least, Vec2(boxes.back().x, boxes.back().y));
            most = glm::max(most, Vec2(boxes.back().XMax(), boxes.back().YMax()));
            boxes.pop_back();
        }
        boxes.push_back({least.x, least.y, most.x - least.x, most.y - least.y});
    }
    return boxes;
}

size_t TextLayout::PositionAt(Vec2 point) const
{
    if (m_Lines.empty())
        return 0;
    // A point above the text falls to the first line, one below it to the last.
    const TextLine& line =
        *std::find_if(m_Lines.begin(), m_Lines.end() - 1, [&](const TextLine& one) { return point.y >= one.m_Bottom; });
    for (size_t i = line.m_Begin; i < line.m_End; ++i)
        if (const Glyph& glyph = m_Glyphs[i];
            glyph.m_Line >= 0 && glyph.m_Width > 0 && point.x < glyph.m_Left + glyph.m_Width / 2)
            return i;
    return line.m_End;
}

float TextLayout::PreferredWidth(std::u16string_view text, TextSettings settings)
{
    // Only line feeds end a line now, so the answer is the widest paragraph.
    settings.m_Wrap = false;
    MarkedText marked = MarkedText::Read(text, settings.m_Look, settings.m_Markup);
    float most = 0;
    for (const TextLine& line : Break(text, marked.m_Units, settings))
        most = std::max(most, line.m_Width);
    return most;
}

float TextLayout::PreferredHeight(std::u16string_view text, TextSettings settings)
{
    // With this off, Truncate drops nothing and only adds up the heights, including lines that the
    // rectangle would not hold.
    settings.m_Truncate = false;
    MarkedText marked = MarkedText::Read(text, settings.m_Look, settings.m_Markup);
    auto lines = Break(text, marked.m_Units, settings);
    return Truncate(lines, settings);
}

} // namespace tessel
