// Reads the resource system's own texts (manifest, list of packaged files, zip list) token by token, in place.
//
// Lines end with a line feed; a carriage return before it is dropped. Past the end texts are empty and numbers 0.
#pragma once
#include <cstdint>
#include <string_view>

class TokenReader {
public:
    explicit TokenReader(std::string_view text, size_t at = 0) : m_Text(text), m_At(at) {}

    // The text up to `c`, `c2` or the end of the line, whichever comes first, and goes behind the stop.
    std::string_view ReadUntil(char c = '\n', char c2 = '\n');
    // The number up to `c` or `c2`; a line feed is no stop unless it is one of the two. 0 for what is no number.
    int32_t ReadIntUntil(char c, char c2);
    int32_t ReadIntUntil(char c) { return ReadIntUntil(c, c); }

    size_t Offset() const { return m_At; } // one more than the size once a token ended with the text
    size_t Left() const { return m_At < m_Text.size() ? m_Text.size() - m_At : 0; }
    bool LineEnded() const // by the last token
    {
        return m_At > m_Text.size() || (m_At > 0 && m_Text[m_At - 1] == '\n');
    }

private:
    std::string_view m_Text;
    size_t m_At;
};
