// Days, weeks and dates as the game's servers count them: days begin at 00:00 of UTC+8, weeks on Monday. All times are
// epoch seconds.
#pragma once
#include "engine/data/date_time.h"

#include <cstdint>
#include <string>

namespace BaseUtil {

struct TimeConstant {
    static constexpr int64_t sTicksPerSecond = tessel::DateTime::kTicksPerSecond;
    static constexpr int64_t sTicksFromStandard = tessel::DateTime::kUnixEpoch + 8 * 3600 * sTicksPerSecond;
    static constexpr int64_t OneDaySecond = 86400, OneHourSecond = 3600, OneMinuteSecond = 60;
};

// A date on the UTC+8 wall clock that converts to and from epoch seconds. Scripts share it by reference.
struct time_t {
    time_t() = default;
    explicit time_t(int64_t seconds) { Set(seconds); }
    explicit time_t(tessel::DateTime time) : dTime(time) {}

    int64_t AsLong() const;
    void SetTime(tessel::DateTime time) { dTime = time; }
    void Set(const time_t& time) { Set(time.AsLong()); } // whole seconds only
    void Set(int64_t seconds);                           // throws outside the years 1 to 9999
    static int64_t Diff(const time_t& large, const time_t& little) { return large.AsLong() - little.AsLong(); }

    tessel::DateTime dTime;
};

struct TimeUtil {
    static constexpr int HOUR_AT_ZERO_TIME = 8, ONE_HOUR_SECONDS = 3600, ONEMINUTE_SECONDS = 60, ONEDAY_SECONDS = 86400,
                         SECONDS_OFFSET = 28800, ONEWEEK_SECONDS = 604800;

    static int64_t ReadTimeStr(const std::string& text); // "1:30" or "1:30:15"; 0 for anything else
    static int64_t GetDayNum(int64_t t) { return (t + SECONDS_OFFSET) / ONEDAY_SECONDS; }
    static bool IsSameDay(int64_t t1, int64_t t2) { return GetDayNum(t1) == GetDayNum(t2); }
    static int64_t GetDayStart(int64_t t) { return GetDayNum(t) * ONEDAY_SECONDS - SECONDS_OFFSET; }
    static int64_t GetWeekStart(int64_t t); // Monday 00:00, at least 0

    // Whether the moment `hms` seconds after the begin of a day lies strictly between the two times.
    static bool Contain(int64_t lastTime, int64_t curTime, int64_t hms);
    // The same for a moment of the week; Sunday is day 0.
    static bool ContainWeek(int64_t last, int64_t curr, int wday, int64_t timeReset);
    static bool IsWeekDay(int64_t now, int64_t reset, int wday);
};

void DescribeTime();

} // namespace BaseUtil
