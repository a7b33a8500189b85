// Texts: filling placeholders, and the two encodings. One culture everywhere: "." before fractions, English-free dates.
#pragma once
#include "engine/core/type.h"
#include "engine/data/date_time.h"

#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tessel {

class FormatArgument {
public:
    template <class T>
    FormatArgument(const T& value)
    {
        if constexpr (std::is_same_v<T, bool>)
            m_Data = std::string_view(value ? "True" : "False");
        else if constexpr (std::is_enum_v<T>)
            m_Data = static_cast<int64_t>(value);
        else if constexpr (std::is_integral_v<T> && std::is_unsigned_v<T> && sizeof(T) == 8)
            m_Data = static_cast<uint64_t>(value);
        else if constexpr (std::is_integral_v<T>)
            m_Data = static_cast<int64_t>(value);
        else if constexpr (std::is_same_v<T, float>)
            m_Data = value;
        else if constexpr (std::is_floating_point_v<T>)
            m_Data = static_cast<double>(value);
        else if constexpr (std::is_same_v<T, DateTime>)
            m_Data = value;
        else
            m_Data = std::string_view(value);
    }
    std::string Text(std::string_view form) const;

private:
    std::variant<int64_t, uint64_t, float, double, std::string_view, DateTime> m_Data;
};

std::string FormatList(std::string_view pattern, const std::vector<FormatArgument>& arguments);

// Format("{0,5} {1:00} {2:F1} {3:HH:mm:ss.fff}", …). A placeholder may have a width (negative: to the left) and a form:
// 0 and # digits, F P X D N with a number of digits, or parts of a date. A faulty pattern gives its raw text, never an
// exception.
template <class... A>
std::string Format(std::string_view pattern, const A&... arguments)
{
    return FormatList(pattern, {FormatArgument(arguments)...});
}

std::string NumberText(double value); // the shortest text that reads back as the same number
std::string NumberText(float value);

// Invalid sequences become U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);

std::string Lower(std::string_view text);                              // ASCII letters only
std::vector<std::string> Split(std::string_view text, char separator); // keeps empty parts; one part for an empty text

// The whole text as a number of this type; none for anything else.
template <class T>
std::optional<T> ToNumber(std::string_view text, int base = 10)
{
    T number{};
    auto [end, error] = [&] {
        if constexpr (std::is_integral_v<T>)
            return std::from_chars(text.data(), text.data() + text.size(), number, base);
        else
            return std::from_chars(text.data(), text.data() + text.size(), number);
    }();
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

template <>
struct Pass<std::u16string> {
    static bool Read(Stack& s, int i, std::u16string& to)
    {
        std::string text;
        bool fits = Pass<std::string>::Read(s, i, text);
        to = ToUtf16(text);
        return fits;
    }
    static void Write(Stack& s, const std::u16string& value) { s.m_Do->PushText(s, ToUtf8(value)); }
};

} // namespace tessel
