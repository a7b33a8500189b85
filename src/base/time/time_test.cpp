/*
 * Checks the run clock, the calendar helpers, the id maker and the caller's names against fixed
 * figures. The first clock test swaps in a virtual clock and must give the real one back, since
 * the clock is static and other tests use it. The dates rest on UTC+8, where a day begins at 16:00
 * UTC, so 57600 is the first midnight after the epoch.
 */
#include "src/base/lifetime/id_generater.h"
#include "src/base/log/invoked.h"
#include "src/base/time/time_helper.h"
#include "src/base/time/time_util.h"

#include "engine/core/clock.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

namespace BaseUtil {
namespace {

TEST(RunClock, IsNotMovedByTheDevicesClock)
{
    tessel::Clock::UseVirtual(1'600'000'000'000);
    const uint32_t before = TimeHelper::RunTicks();
    // Sets the wall clock far back to 1000 ms; the 5,000,000 ns that follow are 5 ms, so it shows
    // 1005 while the run clock gains 5.
    tessel::Clock::SetWall(1'000);
    tessel::Clock::Advance(5'000'000);
    EXPECT_EQ(TimeHelper::RunTicks() - before, 5u);
    EXPECT_EQ(TimeHelper::NowTicks(), 1005);
    tessel::Clock::UseReal();
}

TEST(RunClock, ElapsedSurvivesTheWrap)
{
    struct Case {
        uint32_t newTick, oldTick, elapsed;
    };
    // From UINT32_MAX - 5 it is 6 steps to 0 and 10 more, so 16. An old reading of 0 is exempt
    // from the test for older readings, so even more than half the range is returned whole.
    for (auto c :
         {Case{10, UINT32_MAX - 5, 16}, Case{900, 1000, 0}, Case{(1u << 31) + 5, 0, (1u << 31) + 5}, Case{7, 3, 4}})
        EXPECT_EQ(TimeHelper::Elapsed(tick_t(c.newTick), tick_t(c.oldTick)), c.elapsed);
    EXPECT_EQ(tick_t(false).ToString(), "unset");
    EXPECT_EQ(tick_t(0u).ToString(), "0");
    EXPECT_TRUE(tick_t(true).Enable());
}

TEST(Dates, AreThoseOfUtcPlus8)
{
    EXPECT_EQ(time_t(0).dTime.Hour(), 8);
    EXPECT_EQ(time_t(-1).AsLong(), -1);
    EXPECT_THROW(time_t(int64_t(1) << 50), std::out_of_range);
    EXPECT_NE(time_t(tessel::DateTime{INT64_MIN}).AsLong(), 0); // as a script may write it: no overflow
    EXPECT_EQ(TimeUtil::GetDayNum(57599), 0);
    EXPECT_EQ(TimeUtil::GetDayStart(57600), 57600);
    // The moment is 57650, strictly between the two; in the next line it is 57700 and equals the
    // end, which does not count.
    EXPECT_TRUE(TimeUtil::Contain(57600, 57700, 50));
    EXPECT_FALSE(TimeUtil::Contain(57600, 57700, 100));
    EXPECT_TRUE(TimeUtil::Contain(57600, 57600 + 86400, 5));

    const int64_t monday = 1'600'617'600; // 2020-09-21 00:00 UTC+8
    EXPECT_EQ(TimeUtil::GetWeekStart(monday + 7 * 86400 - 1), monday);
    EXPECT_EQ(TimeUtil::GetWeekStart(monday), monday);
    // Second 1000 lies on a Thursday, and the Monday before it would be negative, so 0 is given.
    EXPECT_EQ(TimeUtil::GetWeekStart(1000), 0);
    const int wednesday = 3;
    EXPECT_TRUE(TimeUtil::ContainWeek(monday + 86400, monday + 3 * 86400, wednesday, 3600));
    EXPECT_FALSE(TimeUtil::ContainWeek(monday + 3 * 86400, monday + 4 * 86400, wednesday, 3600));
    EXPECT_TRUE(TimeUtil::IsWeekDay(monday + 3600, 3600, 1));
}

TEST(Dates, TimesOfDayAreReadLeniently)
{
    struct Case {
        const char* text;
        int64_t seconds;
    };
    for (auto c : {Case{"1:30", 5400}, Case{" 1 :30:15", 5415}, Case{"1:x", 3600}, Case{"5", 0}, Case{"", 0},
                   Case{"1:2:3:4", 0}})
        EXPECT_EQ(TimeUtil::ReadTimeStr(c.text), c.seconds) << c.text;
}

TEST(IdGenerater, IdsOfSeveralThreadsDiffer)
{
    std::vector<int64_t> ids[4];
    std::vector<std::thread> threads;
    for (auto& list : ids)
        threads.emplace_back([&list] {
            for (int i = 0; i < 5000; ++i)
                list.push_back(IdGenerater::GenerateId());
        });
    for (auto& thread : threads)
        thread.join();
    std::set<int64_t> all;
    for (auto& list : ids)
        all.insert(list.begin(), list.end());
    // The set drops duplicates, so 4 times 5000 ids remain only if all differ.
    EXPECT_EQ(all.size(), 20000u);
    EXPECT_EQ(IdGenerater::GetAppIdFromId(*all.begin()), static_cast<int16_t>(IdGenerater::GetAppId()));
}

struct Caller {
    static std::string Who() { return Invoked::Cls() + "|" + Invoked::Mod(); }
};

TEST(Invoked, NamesItsCaller)
{
    EXPECT_TRUE(Caller::Who().ends_with("Caller|Who")) << Caller::Who();
    EXPECT_NE(Invoked::Stack().find("time_test.cpp"), std::string::npos);
}

} // namespace
} // namespace BaseUtil
