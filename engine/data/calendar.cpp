/*
 * Checks the shape of a date text first, then its numbers, and only then counts the milliseconds
 * since 1970.
 */
#include "engine/data/calendar.h"

#include "engine/data/text.h"

#include <algorithm>
#include <chrono>

namespace tessel {

int Calendar::DaysInMonth(int year, int month)
{
    if (month < 1 || month > 12)
        return 0;
    return int(unsigned((std::chrono::year(year) / month / std::chrono::last).day()));
}

std::optional<DateTime> Calendar::Parse(std::string_view text)
{
    constexpr std::string_view form = "0000-00-00 00:00:00";
    const auto fits = [](char given, char wanted) {
        return wanted == '0' ? given >= '0' && given <= '9' : given == wanted;
    };
    // Equal also compares lengths, so exactly 19 characters pass. After this each number is digits
    // only, and `number` may dereference without a check.
    if (!std::ranges::equal(text, form, fits))
        return std::nullopt;
    const auto number = [&](size_t at, size_t digits) { return *ToNumber<int>(text.substr(at, digits)); };
    const int year = number(0, 4), month = number(5, 2), day = number(8, 2);
    const int hour = number(11, 2), minute = number(14, 2), second = number(17, 2);
    // Month 13 has 0 days, so every day in it is refused here.
    if (year < 1 || day < 1 || day > DaysInMonth(year, month) || hour > 23 || minute > 59 || second > 59)
        return std::nullopt;
    const int64_t days = std::chrono::sys_days(std::chrono::year(year) / month / day).time_since_epoch().count();
    // One second before 1970: days is -1, and adding 23, 59 and 59 on the way gives -1 second, or
    // -1000.
    return DateTime::FromUnixMilliseconds((((days * 24 + hour) * 60 + minute) * 60 + second) * 1000);
}

} // namespace tessel
