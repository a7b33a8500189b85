/*
 * Answers questions about single positions in a UTF-16 text and lists its line breaks, with ICU's
 * character properties and break iterators. The two iterators are made at the first call and then
 * shared by later ones, so each call sets its own text before it asks for a boundary. If ICU can't
 * make one, the answer is "not inside" or no breaks.
 */
#include "engine/data/letters.h"

#include "engine/core/log.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>

namespace tessel {

bool IsSecondHalf(std::u16string_view text, size_t at)
{
    return at > 0 && at < text.size() && U16_IS_TRAIL(text[at]) && U16_IS_LEAD(text[at - 1]);
}

bool IsInsideLetter(std::u16string_view text, size_t at)
{
    // Below the first combining accent the costly question to ICU is skipped.
    constexpr char16_t kFirstAccent = 0x300;
    if (at == 0 || at >= text.size() || text[at] < kFirstAccent)
        return false;
    static UErrorCode s_Status = U_ZERO_ERROR;
    static const std::unique_ptr<icu::BreakIterator> s_Letters(
        icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), s_Status));
    if (U_FAILURE(s_Status))
        return false;
    // With false as first argument ICU borrows the characters instead of copying them, so the
    // iterator's text is valid only during this call.
    const icu::UnicodeString input(false, text.data(), int32_t(text.size()));
    s_Letters->setText(input);
    return !s_Letters->isBoundary(int32_t(at));
}

char32_t LetterAt(std::u16string_view text, size_t at)
{
    // `at` must lie inside the text, as text[at] is read unchecked.
    if (IsSecondHalf(text, at + 1))
        return U16_GET_SUPPLEMENTARY(text[at], text[at + 1]);
    return IsSecondHalf(text, at) ? 0 : text[at];
}

LetterRoom RoomOf(char32_t letter)
{
    if (letter < 0x80 || U_IS_SURROGATE(letter)) // a lone half shows as a box
        return LetterRoom::Half;
    const auto code = UChar32(letter);
    switch (u_getIntPropertyValue(code, UCHAR_GRAPHEME_CLUSTER_BREAK)) {
    case U_GCB_CONTROL:
    case U_GCB_EXTEND:
    case U_GCB_ZWJ:
    case U_GCB_V: // parts of a Korean syllable
    case U_GCB_T:
        return LetterRoom::None;
    default:
        // Other letters go by their East Asian width; ambiguous ones count as Half.
        const int32_t width = u_getIntPropertyValue(code, UCHAR_EAST_ASIAN_WIDTH);
        return width == U_EA_WIDE || width == U_EA_FULLWIDTH ? LetterRoom::Wide : LetterRoom::Half;
    }
}

std::vector<size_t> FindLineBreaks(std::u16string_view text)
{
    static UErrorCode s_Status = U_ZERO_ERROR;
    // One for all texts: making it reads the rules.
    static const std::unique_ptr<icu::BreakIterator> s_Lines(
        icu::BreakIterator::createLineInstance(icu::Locale::getRoot(), s_Status));
    std::vector<size_t> breaks;
    if (U_FAILURE(s_Status) || text.empty())
        return breaks;
    const icu::UnicodeString input(false, text.data(), int32_t(text.size()));
    s_Lines->setText(input);
    // next() also reports the end of the text, which is no place for a new line and is left out.
    for (int32_t at = s_Lines->next(); at != icu::BreakIterator::DONE && size_t(at) < text.size(); at = s_Lines->next())
        breaks.push_back(size_t(at));
    return breaks;
}

} // namespace tessel
