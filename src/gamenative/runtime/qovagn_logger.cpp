/*
 * Sends log text to the host's sink or, while none is set, to the engine's log, and hides secrets
 * in text. Each logging function pairs a level for the sink with a kind for the engine's log and
 * hands both to one writer. Masked stands apart: no logging function here calls it, so a caller
 * that logs secrets masks the text first.
 */
#include "src/gamenative/runtime/qovagn_logger.h"

#include "engine/core/log.h"
#include "engine/data/text.h"

#include <algorithm>

namespace {

void Write(QOVAGNLogger::Level level, tessel::LogKind kind, const std::string& text)
{
    // The sink gets the bare text and its level; the prefix marks lines in the engine's log alone.
    if (QOVAGNLogger::LogAction)
        QOVAGNLogger::LogAction(level, text);
    else
        tessel::Log::Write(kind, "[GameNative]: " + text);
}

bool IsNameLetter(char c)
{
    // Without the cast a negative char, such as a byte of UTF-8, would be undefined behaviour in
    // isalnum.
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

bool IsSecret(std::string_view name)
{
    std::string plain = tessel::Lower(name);
    // With case and underscores gone, ACCESS_TOKEN and accessToken both read accesstoken, which
    // contains "token".
    std::erase(plain, '_');
    constexpr std::string_view kParts[] = {"token",      "password",    "passwd",       "pwd",  "secret",
                                           "verifycode", "confirmcode", "transfercode", "pfkey"};
    return std::ranges::any_of(kParts, [&](std::string_view part) { return plain.find(part) != plain.npos; });
}

size_t Skip(std::string_view text, size_t at, std::string_view letters)
{
    return std::min(text.find_first_not_of(letters, at), text.size());
}

// Each level of JSON inside a string doubles the backslashes: where a quote has n of them, a backslash has 2n + 2.
size_t EndOfString(std::string_view text, size_t at, size_t slashesOfQuote)
{
    for (size_t slashes = 0; at < text.size(); ++at) {
        // With one backslash before the opening quote, the three in a\\\"b give 3 % 4 = 3, so that
        // quote belongs to the value; the next \" gives 1 and ends it, and the end returned lies
        // before its backslash.
        if (text[at] == '"' && slashes % (2 * slashesOfQuote + 2) == slashesOfQuote)
            return at - slashesOfQuote;
        slashes = text[at] == '\\' ? slashes + 1 : 0;
    }
    // An unclosed string reaches to the end of the text, so a truncated one is masked whole.
    return at;
}

size_t EndOfBrackets(std::string_view text, size_t at)
{
    for (int depth = 0; at < text.size(); ++at) {
        // Both kinds of bracket share one depth, which the opening one at the start raises to 1.
        depth += (text[at] == '{' || text[at] == '[') - (text[at] == '}' || text[at] == ']');
        if (depth == 0)
            return at + 1;
    }
    return at;
}

struct Span {
    size_t m_Begin, m_End;
};

Span ValueBehindName(std::string_view text, size_t nameEnd) // empty when the name has none
{
    const size_t sign = Skip(text, nameEnd, "\\\" \t\r\n");
    if (sign == text.size() || (text[sign] != ':' && text[sign] != '='))
        return {nameEnd, nameEnd};
    const size_t begin = Skip(text, sign + 1, " \t\r\n");
    // The backslashes before the opening quote tell how deeply the JSON is nested, and so which
    // quote closes the value.
    if (const size_t quote = Skip(text, begin, "\\"); quote < text.size() && text[quote] == '"')
        return {quote + 1, EndOfString(text, quote + 1, quote - begin)};
    if (begin < text.size() && (text[begin] == '{' || text[begin] == '['))
        return {begin, EndOfBrackets(text, begin)};
    return {begin, std::min(text.find_first_of(",}]& \\\"\r\n", begin), text.size())};
}

} // namespace

void QOVAGNLogger::Log(const std::string& text, bool)
{
    Write(Level::Debug, tessel::LogKind::Message, text);
}

void QOVAGNLogger::LogWarning(const std::string& text)
{
    Write(Level::Warning, tessel::LogKind::Warning, text);
}

void QOVAGNLogger::LogError(const std::string& text, bool)
{
    Write(Level::Error, tessel::LogKind::Error, text);
}

void QOVAGNLogger::LogCurrentError()
{
    // Null unless an exception is being handled, so the call belongs in a catch block.
    const std::exception_ptr error = std::current_exception();
    const std::string traceback = tessel::TracebackOf(error);
    LogError(tessel::TextOf(error) + (traceback.empty() ? "" : "\n" + traceback));
}

std::string QOVAGNLogger::Masked(std::string_view text)
{
    std::string masked;
    size_t copied = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t nameEnd = std::find_if_not(text.begin() + at, text.end(), IsNameLetter) - text.begin();
        const Span value = IsSecret(text.substr(at, nameEnd - at)) ? ValueBehindName(text, nameEnd) : Span{0, 0};
        // For "pwd=abc&x=1" the value spans 4 to 7: "pwd=" and the stars are appended, and "&x=1"
        // follows at the end.
        if (value.m_End > value.m_Begin) {
            masked.append(text.substr(copied, value.m_Begin - copied)).append("***");
            copied = value.m_End;
        }
        // Going on behind the value keeps names inside it from being looked at; at + 1 gets past
        // characters that are in no name.
        at = std::max({at + 1, nameEnd, value.m_End});
    }
    return masked.append(text.substr(copied));
}
