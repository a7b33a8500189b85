/*
 * Converts between epoch seconds and calendar dates and answers whether a daily or weekly moment
 * lies between two times. A time_t holds a date whose ticks include the offset sTicksFromStandard:
 * Set adds it, AsLong takes it off. The functions for days and weeks work on plain seconds and
 * build a time_t where they need the hour or the weekday. DescribeTime offers both date types to
 * scripts.
 */
#include "src/base/time/time_util.h"

#include "engine/core/type.h"
#include "engine/data/text.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace BaseUtil {

int64_t time_t::AsLong() const
{
    // Scripts may have written any number of ticks, and the difference may not fit: that one wraps around.
    return int64_t(uint64_t(dTime.m_Ticks) - TimeConstant::sTicksFromStandard) / TimeConstant::sTicksPerSecond;
}

void time_t::Set(int64_t seconds)
{
    constexpr int64_t kLeast = -TimeConstant::sTicksFromStandard / TimeConstant::sTicksPerSecond;
    constexpr int64_t kEnd =
        (tessel::DateTime::kEnd - TimeConstant::sTicksFromStandard) / TimeConstant::sTicksPerSecond;
    // Checked before the product, which could overflow; after a throw dTime keeps its old value.
    if (seconds < kLeast || seconds >= kEnd)
        throw std::out_of_range("a time of " + std::to_string(seconds) + " seconds lies outside the years 1 to 9999");
    dTime.m_Ticks = TimeConstant::sTicksFromStandard + seconds * TimeConstant::sTicksPerSecond;
}

// Reads hours and minutes with optional seconds: "1:30" gives 5400. Minutes may exceed 59, so
// "0:90" gives 5400 too.
int64_t TimeUtil::ReadTimeStr(const std::string& text)
{
    auto parts = tessel::Split(text, ':');
    if (parts.size() != 2 && parts.size() != 3)
        return 0;
    int32_t numbers[3] = {};
    for (size_t i = 0; i < parts.size(); ++i) {
        std::string_view part = parts[i];
        part.remove_prefix(std::min(part.find_first_not_of(" \t"), part.size()));
        part = part.substr(0, part.find_last_not_of(" \t") + 1);
        if (part.size() > 1 && part[0] == '+')
            part.remove_prefix(1);
        auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), numbers[i]);
        // A part such as 5a leaves a 5 behind, so it is set back to 0.
        if (error != std::errc() || end != part.data() + part.size())
            numbers[i] = 0;
    }
    return numbers[0] * int64_t(3600) + numbers[1] * int64_t(60) + numbers[2];
}

int64_t TimeUtil::GetWeekStart(int64_t t)
{
    const tessel::DateTime date = time_t(t).dTime;
    // Sunday is 0 and goes back 6 days, Monday is 1 and goes back none.
    const int days = (date.DayOfWeek() + 6) % 7; // back to Monday
    return std::max<int64_t>(0, t - (days * 86400 + date.Hour() * 3600 + date.Minute() * 60 + date.Second()));
}

bool TimeUtil::Contain(int64_t lastTime, int64_t curTime, int64_t hms)
{
    const int64_t late = std::max(lastTime, curTime), early = std::min(lastTime, curTime);
    const int64_t days = GetDayNum(late) - GetDayNum(early);
    // From 86400 seconds on, each time of day has come up.
    if (late - early > 86399 || days > 1)
        return true;
    // One midnight lies between: the moment came after early on its day or before late on the
    // next. From 23:00 to 01:00, a moment of 00:30 is met by the second test.
    if (days == 1)
        return early - GetDayStart(early) < hms || late - GetDayStart(late) > hms;
    const int64_t moment = GetDayStart(late) + hms;
    return early < moment && moment < late;
}

bool TimeUtil::ContainWeek(int64_t last, int64_t curr, int wday, int64_t timeReset)
{
    const int64_t late = std::max(last, curr), early = std::min(last, curr);
    // Seconds from Monday's midnight to the moment: Wednesday with a reset of 3600 gives 2 * 86400
    // + 3600 = 176400.
    const int64_t offset = timeReset + int64_t(wday == 0 ? 6 : wday - 1) * ONEDAY_SECONDS;
    int64_t first = GetWeekStart(early) + offset; // the first such moment after `early`
    if (first <= early)
        first += ONEWEEK_SECONDS;
    int64_t final = GetWeekStart(late) + offset; // the last one before `late`
    if (final >= late)
        final -= ONEWEEK_SECONDS;
    return final >= first;
}

bool TimeUtil::IsWeekDay(int64_t now, int64_t reset, int wday)
{
    // The day begins at reset: with 3600, Tuesday 00:30 still counts as Monday.
    return time_t(now - reset).dTime.DayOfWeek() == wday;
}

void DescribeTime()
{
    using tessel::DateTime;
    tessel::Describe<DateTime>("DateTime")
        .New<>()
        .Data("Ticks", &DateTime::m_Ticks)
        .Method("DayOfWeek", &DateTime::DayOfWeek)
        .Method("Hour", &DateTime::Hour)
        .Method("Minute", &DateTime::Minute)
        .Method("Second", &DateTime::Second);
    // Set has two overloads, so each registration names its signature.
    tessel::Describe<time_t>("BaseUtil.time_t")
        .New<>()
        .New<int64_t>()
        .New<DateTime>()
        .Data("dTime", &time_t::dTime)
        .Method("AsLong", &time_t::AsLong)
        .Method("SetTime", &time_t::SetTime)
        .Method<void, time_t, int64_t>("Set", &time_t::Set)
        .Method<void, time_t, const time_t&>("Set", &time_t::Set)
        .Static("Diff", &time_t::Diff)
        .Method(
            "__tostring", +[](time_t& self) { return tessel::Format("{0}", self.dTime); });
}

} // namespace BaseUtil
