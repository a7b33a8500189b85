#include "engine/data/date_time.h"

#include "engine/core/clock.h"

#include <ctime>

namespace tessel {

DateTime DateTime::UtcNow()
{
    return FromUnixMilliseconds(Clock::WallMilliseconds());
}

DateTime DateTime::Now()
{
    const int64_t milliseconds = Clock::WallMilliseconds();
    // Looked up once a quarter of an hour: every log line asks, and offsets change on such borders only.
    thread_local int64_t s_Quarter = -1, s_Offset = 0;
    if (int64_t quarter = milliseconds / 900'000; quarter != s_Quarter) {
        std::time_t seconds = milliseconds / 1000;
        std::tm local{};
        localtime_r(&seconds, &local);
        s_Offset = local.tm_gmtoff;
        s_Quarter = quarter;
    }
    return FromUnixMilliseconds(milliseconds + s_Offset * 1000);
}

DateTime::Date DateTime::GetDate() const
{
    // Days to civil date by 400-year eras that begin on 1 March.
    int64_t day = m_Ticks / kTicksPerDay + 306;
    int64_t era = day / 146097, inEra = day % 146097;
    int64_t year = (inEra - inEra / 1460 + inEra / 36524 - inEra / 146096) / 365;
    int64_t inYear = inEra - (365 * year + year / 4 - year / 100);
    int month = int(5 * inYear + 2) / 153;
    int dayOfMonth = int(inYear - (153 * month + 2) / 5 + 1);
    month += month < 10 ? 3 : -9;
    return {int(year + era * 400 + (month <= 2)), month, dayOfMonth};
}

} // namespace tessel
