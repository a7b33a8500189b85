/*
 * Scans UTF-16 text for markup tags and hands them back as positions plus views into that same
 * text, without copying. The views must not outlive the text, and a tag fits only the buffer it
 * was found in: FindOwnTags and CopyBodyOf get a body's position by subtracting the start of the
 * text from its address. TextBuilder writes a pass's output from copied stretches and records
 * them, so that PlaceOf can translate input positions afterwards.
 */
#include "src/ui/text/rich/rich_text_markup.h"

#include <algorithm>
#include <utility>

namespace RichTextMarkup {

namespace {

using View = std::u16string_view;
constexpr size_t kNowhere = View::npos;
constexpr View kDigits = u"0123456789", kHexDigits = u"0123456789abcdefABCDEF";

bool IsWhiteSpace(char16_t unit)
{
    return unit == ' ' || (unit >= '\t' && unit <= '\r') || (unit >= 0x2000 && unit <= 0x200A) ||
           (unit >= 0x85 && View(u"\u0085\u00A0\u1680\u2028\u2029\u202F\u205F\u3000").find(unit) != kNowhere);
}

// Reads on from a position; what does not fit leaves it where it is.
struct Cursor {
    bool Take(View word)
    {
        // substr throws when m_At lies beyond the end, so a cursor must start no later than at the
        // size.
        const bool fits = m_Text.substr(m_At).starts_with(word);
        m_At += fits ? word.size() : 0;
        return fits;
    }
    bool TakeAll(View units)
    {
        const size_t end = std::min(m_Text.find_first_not_of(units, m_At), m_Text.size());
        return std::exchange(m_At, end) < end;
    }
    bool TakeNumber() // only for callers that give up when it fails
    {
        // 12, 12.5 and .5 pass. "12." fails for want of digits after the point, though the cursor
        // has moved by then.
        bool endsInDigit = TakeAll(kDigits);
        if (Take(u"."))
            endsInDigit = TakeAll(kDigits);
        Take(u"%");
        return endsInDigit;
    }

    View m_Text;
    size_t m_At;
};

View Between(View text, size_t begin, size_t end)
{
    return text.substr(begin, end - begin);
}

// Tries every '<' as the start of a tag and drops the tag when it runs on to its '>'.
// "<color=#F00>" goes; "<colorful>" stays, since a u follows the hex digit f.
std::u16string WithoutTags(View text, View name, View sign, View valueUnits)
{
    std::u16string rest;
    size_t copied = 0;
    for (size_t at = text.find('<'); at != kNowhere; at = text.find('<', at + 1)) {
        Cursor tag{text, at + 1};
        tag.Take(u"/");
        if (!tag.Take(name))
            continue;
        tag.Take(u"=");
        tag.Take(sign);
        tag.TakeAll(valueUnits);
        if (!tag.Take(u">"))
            continue;
        rest += Between(text, copied, at);
        copied = tag.m_At;
    }
    return rest += text.substr(copied);
}

} // namespace

std::vector<Tag> FindSprites(View text)
{
    constexpr View open = u"<sprite=", size = u" size=", close = u" />";
    std::vector<Tag> tags;
    for (size_t at = text.find(open); at != kNowhere; at = text.find(open, tags.back().m_End)) {
        // One unit on, as the name needs at least one: in "<sprite= />" the first " />" does not
        // close the tag.
        const size_t end = text.find(close, at + open.size() + 1);
        if (end == kNowhere) // nor is there one for any later tag
            break;
        const View inside = Between(text, at + open.size(), end);
        Tag& tag = tags.emplace_back(Tag{at, end + close.size(), inside, {}});
        // A size part has its one blank at the front, so only the last blank can start it. In
        // "coin size=32" that is 4, and the number starts at 10. In "coin size=big" the number
        // fails and the whole stays the name.
        const size_t blank = inside.rfind(' ');
        if (Cursor last{inside, blank};
            blank != kNowhere && blank > 0 && last.Take(size) && last.TakeNumber() && last.m_At == inside.size()) {
            tag.m_Name = inside.substr(0, blank);
            tag.m_Body = inside.substr(blank + size.size());
        }
    }
    return tags;
}

std::vector<Tag> FindPlaceholders(View text)
{
    constexpr View open = u"<quad material=";
    std::vector<Tag> tags;
    for (size_t at = text.find(open); at != kNowhere; at = text.find(open, at + 1))
        if (Cursor tag{text, at + open.size()}; tag.TakeNumber() && tag.Take(u" size=") && tag.TakeNumber() &&
                                                tag.Take(u" width=") && tag.TakeNumber() && tag.Take(u" />"))
            tags.push_back({at, tag.m_At, {}, {}});
    return tags;
}

std::vector<Tag> FindLinks(View text)
{
    constexpr View open = u"<a href=", close = u"</a>";
    std::vector<Tag> tags;
    for (size_t at = text.find(open); at != kNowhere; at = text.find(open, at + 1)) {
        const size_t name = at + open.size();
        size_t nameEnd = name; // at the latest at the blank of the next tag
        while (nameEnd < text.size() && text[nameEnd] != '>' && !IsWhiteSpace(text[nameEnd]))
            ++nameEnd;
        // An empty name, or one that ran into white space or the end, makes no link; the search
        // goes on behind this '<'.
        if (nameEnd == name || nameEnd == text.size() || text[nameEnd] != '>')
            continue;
        const size_t end = text.find(close, nameEnd);
        if (end == kNowhere)
            break;
        tags.push_back({at, end + close.size(), Between(text, name, nameEnd), Between(text, nameEnd + 1, end)});
        at = end;
    }
    return tags;
}

std::vector<Tag> FindAnimations(View text)
{
    constexpr View open = u"<anim type=", close = u"</anim>";
    std::vector<Tag> tags;
    for (size_t at = text.find(open); at != kNowhere; at = text.find(open, tags.back().m_End)) {
        // Without a '>' typeEnd is npos, the second search then fails as well, and one test covers
        // both.
        const size_t typeEnd = text.find('>', at), end = text.find(close, typeEnd);
        if (end == kNowhere)
            break;
        tags.push_back(
            {at, end + close.size(), Between(text, at + open.size(), typeEnd), Between(text, typeEnd + 1, end)});
    }
    return tags;
}

std::vector<View> FindOwnTags(View text)
{
    std::vector<View> tags;
    for (const Tag& tag : FindSprites(text))
        tags.push_back(Between(text, tag.m_Begin, tag.m_End));
    for (const auto find : {FindLinks, FindAnimations})
        for (const Tag& tag : find(text)) {
            const auto body = size_t(tag.m_Body.data() - text.data());
            tags.push_back(Between(text, tag.m_Begin, body));
            tags.push_back(Between(text, body + tag.m_Body.size(), tag.m_End));
        }
    return tags;
}

// The order shows when tags are nested: "<si<color>ze>" becomes "<size>" in the first step and
// vanishes in the second.
std::u16string PureText(View text)
{
    return WithoutTags(WithoutTags(text, u"color", u"#", kHexDigits), u"size", u"", kDigits);
}

void TextBuilder::CopyUpTo(size_t end)
{
    // Noted before the text grows, and also when nothing is copied: the first piece has to start
    // at 0, or PlaceOf would find none for an early position.
    m_Pieces.push_back({m_Read, m_Text.size(), end - m_Read});
    m_Text += Between(m_Input, m_Read, end);
    m_Read = end;
}

void TextBuilder::CopyBodyOf(const Tag& tag)
{
    SkipTo(size_t(tag.m_Body.data() - m_Input.data()));
    CopyUpTo(m_Read + tag.m_Body.size());
    SkipTo(tag.m_End);
}

const std::u16string& TextBuilder::Finish()
{
    CopyUpTo(m_Input.size());
    return m_Text;
}

// Takes the last piece that starts at or before the position. For "a<anim type=1>b</anim>c" the
// pieces start at 0, 14 and 22. 14 goes to 1; 5, inside the opening tag, is cut to the first
// piece's length and goes to 1 too.
size_t TextBuilder::PlaceOf(size_t inputPosition) const
{
    const Piece& piece = *std::prev(std::ranges::upper_bound(m_Pieces, inputPosition, {}, &Piece::m_From));
    return piece.m_To + std::min(inputPosition - piece.m_From, piece.m_Length);
}

} // namespace RichTextMarkup
