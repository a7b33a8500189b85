/*
 * Compiles regular expressions with ICU and searches UTF-16 texts with them. A Pattern holds its
 * compiled form through a shared pointer to const, and each search makes its own matcher, so
 * searches share no changing state. Find does the searching, and RemoveFrom builds on its spans.
 */
#include "engine/data/pattern.h"

#include "engine/core/log.h"

#include <unicode/regex.h>

namespace tessel {

namespace {

constexpr int kMostSteps = 1000; // of the matcher's own count, about 10,000 operations each

icu::UnicodeString ViewOf(std::u16string_view text)
{
    // ICU borrows the characters, so the text must outlive the result. An empty view may have a
    // null pointer, hence the literal.
    return icu::UnicodeString(false, text.empty() ? u"" : text.data(), int32_t(text.size()));
}

} // namespace

struct Pattern::Compiled {
    std::unique_ptr<icu::RegexPattern> m_Pattern;
};

std::optional<Pattern> Pattern::Compile(std::u16string_view pattern, Option option, std::string* reason)
{
    UErrorCode status = U_ZERO_ERROR;
    UParseError where{};
    auto compiled = std::make_shared<Compiled>();
    compiled->m_Pattern.reset(
        icu::RegexPattern::compile(ViewOf(pattern), option & SingleLine ? UREGEX_DOTALL : 0, where, status));
    if (U_SUCCESS(status))
        return Pattern(std::move(compiled));
    if (reason)
        *reason = std::string(u_errorName(status)) + " at character " + std::to_string(where.offset);
    return std::nullopt;
}

std::vector<Pattern::Match> Pattern::Find(std::u16string_view text, size_t most) const
{
    UErrorCode status = U_ZERO_ERROR;
    const icu::UnicodeString input = ViewOf(text);
    const std::unique_ptr<icu::RegexMatcher> matcher(m_Compiled->m_Pattern->matcher(input, status));
    if (matcher)
        matcher->setTimeLimit(kMostSteps, status);
    std::vector<Match> matches;
    // The status is tested first: it has failed if there is no matcher, and it fails when the step
    // limit is reached.
    while (U_SUCCESS(status) && matches.size() < most && matcher->find(status)) {
        Match& match = matches.emplace_back(size_t(matcher->groupCount()) + 1);
        // A group that took no part starts at -1 and keeps its span of 0 to 0.
        for (int group = 0; group <= matcher->groupCount(); ++group)
            if (const int32_t begin = matcher->start(group, status); begin >= 0)
                match[group] = {size_t(begin), size_t(matcher->end(group, status))};
    }
    // Matches found before the failure are still returned.
    if (U_FAILURE(status)) {
        std::string pattern;
        Log::Error("The search for the pattern " + m_Compiled->m_Pattern->pattern().toUTF8String(pattern) +
                   " was given up: " + u_errorName(status));
    }
    return matches;
}

std::u16string Pattern::RemoveFrom(std::u16string_view text) const
{
    std::u16string rest;
    size_t start = 0;
    // Matches come in order and don't overlap, so `start` only moves forward and the pieces
    // between them are the rest.
    for (const Match& match : FindAll(text)) {
        rest += text.substr(start, match[0].m_Begin - start);
        start = match[0].m_End;
    }
    return rest += text.substr(start);
}

} // namespace tessel
