// Dates as people write them, and the lengths of months.
#pragma once
#include "engine/data/date_time.h"

#include <optional>
#include <string_view>

namespace tessel {

struct Calendar {
    static int DaysInMonth(int year, int month); // 0 for a month that does not exist
    // "2031-02-28 17:05:00". None for any other form, and for a day or a time of day that does not exist.
    static std::optional<DateTime> Parse(std::string_view text);
};

} // namespace tessel
