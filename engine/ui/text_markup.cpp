/*
 * Turns a text into units, one for each UTF-16 unit, with the kind, the room and the look that
 * hold there. Read goes through the text once; a bracketed piece is offered to RoomOfMark first
 * and to OpenTags second, and what neither accepts is passed on to PlainUnit. OpenTags holds the
 * state of the tags between two such pieces and writes links straight into the result. Its look is
 * asked for again after each accepted piece, so units copy a finished look instead of working one
 * out.
 */
#include "engine/ui/text_markup.h"

#include "engine/data/text.h"

#include <algorithm>

namespace tessel {

namespace {

constexpr int kMostSize = 4096; // of a letter or mark: players write tags too

// Moves the view only on a match, so a failed test leaves the text whole for the next one in the
// chain.
bool Skip(std::u16string_view& text, std::u16string_view head)
{
    if (!text.starts_with(head))
        return false;
    text.remove_prefix(head.size());
    return true;
}

std::optional<float> TakeNumber(std::u16string_view& text)
{
    const size_t length = std::min(text.find_first_not_of(u"0123456789."), text.size());
    const auto number = ToNumber<double>(ToUtf8(text.substr(0, length)));
    text.remove_prefix(length);
    // Capped while still a double: 99999 becomes 4096, so the cast to int in Open cannot overflow.
    return number ? std::optional(float(std::min<double>(*number, kMostSize))) : std::nullopt;
}

std::optional<Vec2> RoomOfMark(std::u16string_view tag)
{
    std::optional<float> size, width;
    // The tests run from left to right and each eats what it matched, so their order is the
    // grammar. `size=8 width=0.5` gives a room of 4 by 8. The tag is a copy: a piece that fails
    // here reaches OpenTags complete.
    if (!Skip(tag, u"quad material=") || !TakeNumber(tag) || !Skip(tag, u" size=") || !(size = TakeNumber(tag)) ||
        !Skip(tag, u" width=") || !(width = TakeNumber(tag)) || (tag != u" /" && tag != u"/"))
        return std::nullopt;
    return Vec2(*size * *width, *size);
}

// The tags that are open. Each kind closes by itself, so crossed tags do no harm.
class OpenTags {
public:
    OpenTags(const TextLook& look, std::vector<TextLink>& links) : m_Base(look), m_Links(links) {}

    TextLook Look() const
    {
        // The innermost colour or size wins. A size of 0 is raised to 1. The style bits are added
        // to the base, so a bold base stays bold behind </b>.
        return {m_Colors.empty() ? m_Base.m_Color : m_Colors.back(),
                std::clamp(m_Sizes.empty() ? m_Base.m_Size : m_Sizes.back(), 1, kMostSize),
                FontStyle(int(m_Base.m_Style) | (m_Bold ? 1 : 0) | (m_Italic ? 2 : 0))};
    }

    // `tag` is what stands between the brackets at `begin` and `end - 1`. False when it is none.
    bool Take(std::u16string_view tag, size_t begin, size_t end)
    {
        return Skip(tag, u"/") ? Close(tag, begin) : Open(tag, begin, end);
    }

    void EndLink(size_t at)
    {
        // The flag is cleared with the test, so a call without an open link never touches back()
        // of a list that may be empty.
        if (std::exchange(m_InLink, false))
            m_Links.back().m_End = at;
    }

private:
    bool Open(std::u16string_view tag, size_t begin, size_t end)
    {
        if (tag == u"b" || tag == u"i") {
            // Counted, not flagged: in <b><b>x</b>y</b> the y is still bold.
            ++(tag == u"b" ? m_Bold : m_Italic);
        } else if (Skip(tag, u"color=")) {
            Color color;
            if (!Color::Parse(ToUtf8(tag), color))
                return false;
            color.a *= Color(m_Base.m_Color).a; // a text fades as a whole
            m_Colors.emplace_back(color);
        } else if (Skip(tag, u"size=")) {
            const auto size = TakeNumber(tag);
            if (!size || !tag.empty())
                return false;
            m_Sizes.push_back(int(*size));
        } else if (Skip(tag, u"link=")) {
            // The length is checked so that a single quote is not taken for both ends.
            if (tag.size() >= 2 && tag.front() == '"' && tag.back() == '"')
                tag = tag.substr(1, tag.size() - 2);
            // Links do not nest: a new one ends the former at its own bracket, and begins behind
            // its tag with no length.
            EndLink(begin);
            m_Links.push_back({ToUtf8(tag), end, end});
            m_InLink = true;
        } else {
            return false;
        }
        return true;
    }

    bool Close(std::u16string_view name, size_t begin)
    {
        if (name == u"b" || name == u"i") {
            int& depth = name == u"b" ? m_Bold : m_Italic;
            // Stops at 0, or a stray </b> would swallow the next <b>. A closing tag without a
            // partner still counts as a tag and is hidden.
            depth = std::max(0, depth - 1);
        } else if (name == u"color") {
            if (!m_Colors.empty())
                m_Colors.pop_back();
        } else if (name == u"size") {
            if (!m_Sizes.empty())
                m_Sizes.pop_back();
        } else if (name == u"link") {
            EndLink(begin);
        } else {
            return false;
        }
        return true;
    }

    TextLook m_Base;
    std::vector<TextLink>& m_Links;
    std::vector<Color32> m_Colors;
    std::vector<int> m_Sizes;
    int m_Bold = 0, m_Italic = 0;
    bool m_InLink = false;
};

MarkedText::Unit PlainUnit(std::u16string_view text, size_t at, const TextLook& look)
{
    using Kind = MarkedText::Kind;
    // A carriage return is hidden, so that "\r\n" breaks the line once.
    if (text[at] == '\n' || text[at] == '\r')
        return {text[at] == '\n' ? Kind::LineFeed : Kind::Hidden, 0, 0, look};
    return {text[at] == ' ' ? Kind::Blank : Kind::Letter, float(Font::Advance(text, at, look.m_Size)),
            float(look.m_Size) * MarkedText::kLineHeight, look};
}

} // namespace

MarkedText MarkedText::Read(std::u16string_view text, const TextLook& base, bool withTags)
{
    MarkedText marked;
    // Fresh units are Hidden and without room, so the units of a tag need no writing.
    marked.m_Units.resize(text.size());
    OpenTags open(base, marked.m_Links);
    TextLook look = open.Look();
    for (size_t i = 0; i < text.size(); ++i) {
        // The search stops at the next bracket of either kind: no unit is searched twice.
        const size_t close = withTags && text[i] == '<' ? text.find_first_of(u"<>", i + 1) : text.npos;
        // In "<<b>" the search from the first bracket ends at the second: the first becomes a
        // letter, the second opens a tag.
        if (close != text.npos && text[close] == '>') {
            const std::u16string_view tag = text.substr(i + 1, close - i - 1);
            const auto room = RoomOfMark(tag);
            if (room)
                marked.m_Units[i] = {Kind::Mark, room->x, room->y, look};
            if (room || open.Take(tag, i, close + 1)) {
                look = open.Look();
                // The loop's own step then leads past the closing bracket.
                i = close;
                continue;
            }
        }
        marked.m_Units[i] = PlainUnit(text, i, look);
    }
    open.EndLink(text.size());
    return marked;
}

} // namespace tessel
