// A calendar date and time, counted in ticks of 100 ns from 0001-01-01 00:00:00. No time zone is attached.
#pragma once
#include <cstdint>

namespace tessel {

struct DateTime {
    static constexpr int64_t kTicksPerSecond = 10'000'000;
    static constexpr int64_t kTicksPerDay = 86400 * kTicksPerSecond;
    static constexpr int64_t kUnixEpoch = 621'355'968'000'000'000; // 1970-01-01 00:00:00
    static constexpr int64_t kEnd = 3'155'378'976'000'000'000;     // 10000-01-01: no valid date any more

    static DateTime FromUnixMilliseconds(int64_t milliseconds) { return {kUnixEpoch + milliseconds * 10'000}; }
    static DateTime Now(); // wall clock of the device's time zone
    static DateTime UtcNow();

    int DayOfWeek() const { return int((m_Ticks / kTicksPerDay + 1) % 7); } // Sunday 0 … Saturday 6
    int Hour() const { return int(m_Ticks / (3600 * kTicksPerSecond) % 24); }
    int Minute() const { return int(m_Ticks / (60 * kTicksPerSecond) % 60); }
    int Second() const { return int(m_Ticks / kTicksPerSecond % 60); }
    struct Date {
        int m_Year, m_Month, m_Day;
    };
    Date GetDate() const;

    bool operator==(const DateTime&) const = default;

    int64_t m_Ticks = 0;
};

} // namespace tessel
