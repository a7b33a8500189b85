/*
 * Fills placeholders with numbers, dates and texts, and converts between UTF-8 and UTF-16.
 * FormatList cuts the pattern into plain characters and placeholders and asks FormatArgument::Text
 * for each argument. Text hands dates to DateText and finite numbers with a form to Standard, then
 * to Custom if Standard declines. No function keeps state between calls.
 */
#include "engine/data/text.h"

#include "engine/core/geometry.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <optional>

namespace tessel {

namespace {

template <class T>
std::string Shortest(T value)
{
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    char buffer[64];
    std::string text(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
    std::replace(text.begin(), text.end(), 'e', 'E');
    return text;
}

std::string Fixed(double value, int digits)
{
    // The largest double has 309 digits before the point. With a sign, the point and 40 decimals
    // that makes 351 characters, so the limit on `digits` is what keeps the text within the
    // buffer.
    char buffer[400];
    int length = std::snprintf(buffer, sizeof buffer, "%.*f", std::clamp(digits, 0, 40), value);
    return std::string(buffer, length);
}

std::string WithThousands(std::string number)
{
    // Commas go in from the right, so places further left stay valid. "-1234567.5" becomes
    // "-1234,567.5", then "-1,234,567.5"; `begin` keeps a comma from following the minus.
    size_t end = std::min(number.find('.'), number.size()), begin = number[0] == '-';
    for (size_t at = end; at > begin + 3;)
        number.insert(at -= 3, 1, ',');
    return number;
}

// "F1", "P0", "X2", "D3", "N0"; none when the form is no such letter with digits.
std::optional<std::string> Standard(double value, int64_t whole, bool isWhole, std::string_view form)
{
    // -1 means that no number was given: F, N and P then take two decimals, D and X add no zeros.
    int digits = -1;
    if (form.size() > 1) {
        // The digits must reach the end of the form; otherwise it is left to Custom. `form` must
        // not be empty here, which Text sees to.
        auto [end, error] = std::from_chars(form.data() + 1, form.data() + form.size(), digits);
        if (error != std::errc() || end != form.data() + form.size())
            return std::nullopt;
    }
    switch (form[0]) {
    case 'F':
    case 'f':
        return Fixed(value, digits < 0 ? 2 : digits);
    case 'N':
    case 'n':
        return WithThousands(Fixed(value, digits < 0 ? 2 : digits));
    case 'P':
    case 'p':
        return WithThousands(Fixed(value * 100, digits < 0 ? 2 : digits)) + "%";
    case 'D':
    case 'd':
    case 'X':
    case 'x': {
        // For floats `whole` is just 0, so there is nothing to write.
        if (!isWhole)
            return std::nullopt;
        bool hex = form[0] == 'X' || form[0] == 'x';
        char buffer[32];
        // Hex shows the 64 bits as they are: -1 gives sixteen F.
        auto end = hex ? std::to_chars(buffer, buffer + 32, static_cast<uint64_t>(whole), 16).ptr
                       : std::to_chars(buffer, buffer + 32, whole).ptr;
        std::string text(buffer, end);
        if (form[0] == 'X')
            std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'a' ? char(c - 32) : c; });
        // The sign doesn't count as a digit: -5 as D3 gets two zeros behind the minus, "-005". At
        // most 100 digits are filled up, however large the number in the form.
        size_t sign = text[0] == '-';
        if (int missing = std::min(digits, 100) - int(text.size() - sign); missing > 0)
            text.insert(sign, missing, '0');
        return text;
    }
    default:
        return std::nullopt;
    }
}

// "00", "0.##", "#,##0.0", with other characters around them.
std::string Custom(double value, std::string_view form)
{
    // What lies between the first and last digit sign describes the number; the text before and
    // after is copied.
    size_t first = form.find_first_of("0#"), last = form.find_last_of("0#");
    if (first == std::string_view::npos)
        return std::string(form);
    std::string_view digits = form.substr(first, last - first + 1);
    std::string_view tail = form.substr(last + 1);
    // The percent sign itself is copied with the tail, so 0.5 as "0%" gives "50%".
    if (tail.find('%') != std::string_view::npos)
        value *= 100;
    size_t point = std::min(digits.find('.'), digits.size());
    std::string_view fraction = digits.substr(std::min(point + 1, digits.size()));
    // The sign is left off here and put before the leading text at the end.
    std::string text = Fixed(std::abs(value), int(fraction.size()));
    // Decimals up to the last 0 of the form must stay, later ones go if they are zeros. With
    // "0.0#", `keep` is 1: 1.5 is first "1.50", then "1.5", and 2 ends as "2.0".
    size_t keep = fraction.rfind('0') + 1; // npos + 1 == 0
    while (fraction.size() > keep && !text.empty() && text.back() == '0') {
        text.pop_back();
        fraction.remove_suffix(1);
    }
    if (!text.empty() && text.back() == '.')
        text.pop_back();
    // Zeros before the point are the least number of digits: 7 as "00" gives "07". Without such a
    // zero a leading 0 vanishes, so 0.5 as "#.##" gives ".5".
    int least = int(std::count(digits.begin(), digits.begin() + point, '0'));
    int have = int(std::min(text.find('.'), text.size()));
    if (have < least)
        text.insert(0, least - have, '0');
    else if (least == 0 && text[0] == '0')
        text.erase(0, 1);
    // Grouping follows the padding so that added zeros are grouped too: 12 as "0,000" gives
    // "0,012".
    if (digits.substr(0, point).find(',') != std::string_view::npos)
        text = WithThousands(text);
    // A number rounded to nothing loses its minus: -0.04 as "0.0" gives "0.0".
    bool zero = text.find_first_of("123456789") == std::string::npos;
    return (value < 0 && !zero ? "-" : "") + std::string(form.substr(0, first)) + text + std::string(tail);
}

// Reads the form in runs of one repeated letter. For most parts the length of the run is the least
// number of digits, so 9:05 gives "09:05" with "HH:mm" and "9:5" with "H:m". Characters with no
// meaning here are copied.
std::string DateText(const DateTime& time, std::string_view form)
{
    if (form.empty())
        form = "MM/dd/yyyy HH:mm:ss";
    auto [year, month, day] = time.GetDate();
    std::string text;
    for (size_t at = 0; at < form.size();) {
        char letter = form[at];
        size_t run = 1;
        while (at + run < form.size() && form[at + run] == letter)
            ++run;
        auto number = [&](int value) {
            std::string digits = std::to_string(value);
            if (digits.size() < run)
                digits.insert(0, run - digits.size(), '0');
            text += digits;
        };
        switch (letter) {
        case 'y':
            // One or two letters give the year within its century, more give the whole year.
            number(run <= 2 ? year % 100 : year);
            break;
        case 'M':
            number(month);
            break;
        case 'd':
            number(day);
            break;
        case 'H':
            number(time.Hour());
            break;
        case 'h':
            // Midnight and noon are 12, and 13 becomes (13 + 11) % 12 + 1 = 1.
            number((time.Hour() + 11) % 12 + 1);
            break;
        case 'm':
            number(time.Minute());
            break;
        case 's':
            number(time.Second());
            break;
        case 'f': {
            // The added second puts a digit in front that keeps the fraction's leading zeros;
            // substr then drops it. Further digits are cut off, not rounded.
            std::string digits = std::to_string(time.m_Ticks % DateTime::kTicksPerSecond + DateTime::kTicksPerSecond);
            text += digits.substr(1, std::min<size_t>(run, 7));
            break;
        }
        default:
            text.append(form.substr(at, run));
        }
        at += run;
    }
    return text;
}

} // namespace

std::string NumberText(double value)
{
    return Shortest(value);
}
std::string NumberText(float value)
{
    return Shortest(value);
}

// `plain` is made from the stored type, not from `value`: a 64-bit number keeps digits that a
// double would lose, and a float keeps its short form. Texts ignore the form.
std::string FormatArgument::Text(std::string_view form) const
{
    if (auto* text = std::get_if<std::string_view>(&m_Data))
        return std::string(*text);
    if (auto* time = std::get_if<DateTime>(&m_Data))
        return DateText(*time, form);
    double value = 0;
    int64_t whole = 0;
    bool isWhole = true;
    std::string plain;
    if (auto* number = std::get_if<int64_t>(&m_Data))
        value = double(whole = *number), plain = std::to_string(*number);
    else if (auto* natural = std::get_if<uint64_t>(&m_Data))
        value = double(*natural), whole = int64_t(*natural), plain = std::to_string(*natural);
    else if (auto* single = std::get_if<float>(&m_Data))
        value = *single, isWhole = false, plain = Shortest(*single);
    else
        value = std::get<double>(m_Data), isWhole = false, plain = Shortest(value);
    // NaN and the infinities have no digits to arrange, so their form is ignored.
    if (form.empty() || !std::isfinite(value))
        return plain;
    if (auto text = Standard(value, whole, isWhole, form))
        return *text;
    return Custom(value, form);
}

std::string FormatList(std::string_view pattern, const std::vector<FormatArgument>& arguments)
{
    std::string text;
    for (size_t at = 0; at < pattern.size(); ++at) {
        char c = pattern[at];
        // Doubled braces stand for one. This test comes first, or "{{" would be taken for a
        // placeholder.
        if ((c == '{' || c == '}') && at + 1 < pattern.size() && pattern[at + 1] == c) {
            text += c;
            ++at;
        } else if (c == '}') {
            return std::string(pattern);
        } else if (c != '{') {
            text += c;
        } else {
            // The first closing brace ends the placeholder, so a form can't contain one.
            size_t close = pattern.find('}', at);
            if (close == std::string_view::npos)
                return std::string(pattern);
            std::string_view inside = pattern.substr(at + 1, close - at - 1), form;
            if (size_t colon = inside.find(':'); colon != std::string_view::npos) {
                form = inside.substr(colon + 1);
                inside = inside.substr(0, colon);
            }
            unsigned index = 0;
            int width = 0;
            auto [end, error] = std::from_chars(inside.data(), inside.data() + inside.size(), index);
            const char* last = inside.data() + inside.size();
            if (error == std::errc() && end != last && *end == ',') {
                // from_chars reads a minus but skips no blanks, so "{0, 5}" needs this loop.
                for (++end; end != last && *end == ' ';)
                    ++end;
                auto wide = std::from_chars(end, last, width);
                end = wide.ptr, error = wide.ec;
            }
            // One test for all faults: no index, leftover characters, an index without an
            // argument, too large a width. What was filled so far is dropped for the raw pattern.
            if (error != std::errc() || end != last || index >= arguments.size() || std::abs(width) > 10'000)
                return std::string(pattern);
            std::string filled = arguments[index].Text(form);
            // A positive width puts blanks in front: 42 with "{0,5}" gets three. Width counts
            // UTF-8 bytes, so "é" takes two, and longer texts are not cut.
            if (size_t size = std::abs(width); filled.size() < size)
                filled.insert(width > 0 ? 0 : filled.size(), size - filled.size(), ' ');
            text += filled;
            // The loop's own step then moves past the brace.
            at = close;
        }
    }
    return text;
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    // No sequence gives more units than it has bytes, so this room is enough.
    units.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        auto lead = static_cast<unsigned char>(text[at++]);
        if (lead < 0x80) {
            units += char16_t(lead);
            continue;
        }
        // The number of bytes to follow. 0 marks bytes that can't lead a character: continuation
        // bytes, 0xc0, 0xc1 and those from 0xf5 up.
        int more = lead >= 0xf0 && lead < 0xf5   ? 3
                   : lead >= 0xe0 && lead < 0xf0 ? 2
                   : lead >= 0xc2 && lead < 0xe0 ? 1
                                                 : 0;
        uint32_t code = more == 3 ? lead & 7 : more == 2 ? lead & 15 : lead & 31;
        // `at` stays right behind the lead until the sequence proves valid. A faulty one costs
        // just its lead, and reading goes on with the next byte: e7 81 at the end of a text gives
        // two U+FFFD.
        size_t next = at;
        bool valid = more > 0;
        for (int i = 0; valid && i < more; ++i, ++next) {
            valid = next < text.size() && (text[next] & 0xc0) == 0x80;
            if (valid)
                code = code << 6 | (text[next] & 0x3f);
        }
        // The least code for each number of following bytes. e0 80 af would give 0x2f, below
        // 0x800, and is refused as too long a spelling.
        constexpr uint32_t kLeast[] = {0, 0x80, 0x800, 0x10000};
        if (!valid || code < kLeast[more] || code > 0x10ffff || (code >= 0xd800 && code < 0xe000)) {
            units += u'\xfffd';
            continue;
        }
        at = next;
        if (code >= 0x10000) {
            // 0xd7c0 is 0xd800 less 0x10000 >> 10, which saves a subtraction: U+1F600 gives d83d
            // and de00.
            units += char16_t(0xd7c0 + (code >> 10));
            units += char16_t(0xdc00 + (code & 0x3ff));
        } else {
            units += char16_t(code);
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view text)
{
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t at = 0; at < text.size(); ++at) {
        uint32_t code = text[at];
        // A full pair takes both units, as ++at steps over the second. A half without its partner
        // becomes U+FFFD.
        if (code >= 0xd800 && code < 0xdc00 && at + 1 < text.size() && text[at + 1] >= 0xdc00 && text[at + 1] < 0xe000)
            code = 0x10000 + ((code - 0xd800) << 10) + (text[++at] - 0xdc00);
        else if (code >= 0xd800 && code < 0xe000)
            code = 0xfffd;
        if (code < 0x80) {
            bytes += char(code);
        } else if (code < 0x800) {
            bytes += char(0xc0 | code >> 6);
            bytes += char(0x80 | (code & 0x3f));
        } else {
            // Three and four bytes differ in how they begin and share the last two: U+706B gives
            // e7 81 ab.
            if (code < 0x10000) {
                bytes += char(0xe0 | code >> 12);
            } else {
                bytes += char(0xf0 | code >> 18);
                bytes += char(0x80 | (code >> 12 & 0x3f));
            }
            bytes += char(0x80 | (code >> 6 & 0x3f));
            bytes += char(0x80 | (code & 0x3f));
        }
    }
    return bytes;
}

std::string Lower(std::string_view text)
{
    std::string lower(text);
    // Bytes of longer UTF-8 characters lie outside A to Z and stay as they are.
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return lower;
}

std::vector<std::string> Split(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (size_t begin = 0;;) {
        size_t end = text.find(separator, begin);
        // Without another separator `end` is npos, and substr stops at the end of the text. "a,,b"
        // gives "a", "" and "b"; "a," gives "a" and "".
        parts.emplace_back(text.substr(begin, end - begin));
        if (end == std::string_view::npos)
            return parts;
        begin = end + 1;
    }
}

} // namespace tessel
