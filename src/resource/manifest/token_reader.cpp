/*
 * Cuts tokens out of a text without copying and moves the position behind each stop. Tokens are
 * views, so the text must outlive them.
 */
#include "src/resource/manifest/token_reader.h"

#include <algorithm>
#include <charconv>

std::string_view TokenReader::ReadUntil(char c, char c2)
{
    if (c == '\r') // a line's end is a stop of its own
        c = '\n';
    if (c2 == '\r')
        c2 = '\n';
    // The position may lie past the end, where substr would throw.
    const size_t begin = std::min(m_At, m_Text.size());
    size_t end = begin;
    while (end < m_Text.size() && m_Text[end] != c && m_Text[end] != c2 && m_Text[end] != '\n')
        ++end;
    // One past the size if the text ended first, which is how LineEnded can tell.
    m_At = end + 1;
    std::string_view token = m_Text.substr(begin, end - begin);
    if (end < m_Text.size() && m_Text[end] == '\n') {
        // Two carriage returns in a row are no line end: the second one begins no new pair.
        const size_t last = token.find_last_not_of('\r');
        // Takes one off an odd number of trailing carriage returns and none off an even one: three
        // become two, two stay.
        token.remove_suffix((token.size() - (last == token.npos ? 0 : last + 1)) % 2);
    }
    return token;
}

int32_t TokenReader::ReadIntUntil(char c, char c2)
{
    const size_t begin = std::min(m_At, m_Text.size());
    size_t end = begin;
    while (end < m_Text.size() && m_Text[end] != c && m_Text[end] != c2)
        ++end;
    m_At = end + 1;
    constexpr std::string_view kBlank = " \t\n\v\f\r";
    std::string_view token = m_Text.substr(begin, end - begin);
    // A token of blanks alone becomes empty here and reads as 0.
    token.remove_prefix(std::min(token.find_first_not_of(kBlank), token.size()));
    token = token.substr(0, token.find_last_not_of(kBlank) + 1);
    // from_chars knows no plus sign. "+-5" keeps its own, so that it fails instead of reading as
    // -5.
    if (token.starts_with('+') && !token.starts_with("+-"))
        token.remove_prefix(1);
    int32_t number = 0;
    auto [rest, error] = std::from_chars(token.data(), token.data() + token.size(), number);
    return error == std::errc() && rest == token.data() + token.size() ? number : 0;
}
