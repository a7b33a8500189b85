#include "src/sdk/adapter/json_mapper.h"

#include "engine/core/geometry.h"
#include "engine/data/text.h"

#include <stdexcept>

using tessel::Value;

namespace QOVA::mapper {

namespace {
std::string_view Trimmed(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    return text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
}
template <class T>
bool Parse(const Value& value, T& to)
{
    auto* text = value.As<std::string>();
    if (!text)
        return false;
    std::string_view digits = Trimmed(*text);
    if (digits.size() > 1 && digits[0] == '+')
        digits.remove_prefix(1);
    const auto number = tessel::ToNumber<T>(digits);
    to = number.value_or(to);
    return number.has_value();
}
} // namespace

void Unfit(const Value& value, const char* wanted)
{
    // Without the value: it may be somebody's password.
    throw std::invalid_argument(std::string("a value of kind ") + NameOf(value.Kind()) + " is no " + wanted);
}

int64_t ToInteger(const Value& value, int64_t least, uint64_t most)
{
    int64_t whole = 0;
    if (auto* integer = value.As<int64_t>())
        whole = *integer;
    else if (auto* truth = value.As<bool>())
        whole = *truth;
    else if (auto* fraction = value.As<double>()) {
        const double number = tessel::RoundHalfEven(*fraction);
        if (!(number >= double(least) &&
              number < double(most) + 1)) // the highest ones are no doubles: 2^63 stands for them
            Unfit(value, "number of this size");
        return number < 0 ? static_cast<int64_t>(number) : static_cast<int64_t>(static_cast<uint64_t>(number));
    } else if (!Parse(value, whole))
        Unfit(value, "whole number");
    if (whole < least || (whole > 0 && uint64_t(whole) > most))
        Unfit(value, "number of this size");
    return whole;
}

void To(const Value& value, double& to)
{
    if (auto* number = value.As<double>())
        to = *number;
    else if (auto* whole = value.As<int64_t>())
        to = double(*whole);
    else if (auto* truth = value.As<bool>())
        to = *truth;
    else if (!Parse(value, to))
        Unfit(value, "number");
}

void To(const Value& value, bool& to)
{
    auto* text = value.As<std::string>();
    const std::string word = text ? tessel::Lower(Trimmed(*text)) : "";
    if (auto* truth = value.As<bool>())
        to = *truth;
    else if (auto* whole = value.As<int64_t>())
        to = *whole != 0;
    else if (auto* number = value.As<double>())
        to = *number != 0;
    else if (word == "true" || word == "false")
        to = word == "true";
    else
        Unfit(value, "truth value");
}

void To(const Value& value, Text& to)
{
    if (value.IsNone())
        to.reset();
    else if (auto* text = value.As<std::string>())
        to = *text;
    else if (auto* truth = value.As<bool>())
        to = *truth ? "True" : "False";
    else if (auto* whole = value.As<int64_t>())
        to = std::to_string(*whole);
    else if (auto* number = value.As<double>())
        to = tessel::NumberText(*number);
    else
        Unfit(value, "text");
}

void Put(std::string& to, const std::string& text)
{
    to += '"';
    for (char16_t unit : tessel::ToUtf16(text)) {
        constexpr std::u16string_view special = u"\"\\\b\f\n\r\t";
        if (size_t at = special.find(unit); at != special.npos)
            to += {'\\', "\"\\bfnrt"[at]};
        else if (unit >= 32 && unit <= 126)
            to += char(unit);
        else
            to += tessel::Format("\\u{0:x4}", int(unit));
    }
    to += '"';
}

void Put(std::string& to, double number)
{
    to += tessel::NumberText(number);
}

} // namespace QOVA::mapper
