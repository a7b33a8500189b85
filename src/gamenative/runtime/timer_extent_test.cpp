/*
 * Tests the order, number and timing of firings by writing them as text: a letter for each firing
 * and a bar after each tick. Every test starts and ends with no timers and ids reset, since the
 * timers are static and shared.
 */
#include "src/gamenative/runtime/timer_extent.h"

#include "src/gamenative/runtime/qovagn_logger.h"

#include <gtest/gtest.h>

namespace {

class TimerTest : public testing::Test {
protected:
    TimerTest()
    {
        // An empty sink swallows the lines that adding, removing and failing timers log.
        QOVAGNLogger::LogAction = [](QOVAGNLogger::Level, const std::string&) {};
        TimerExtent::InitTimer();
    }
    ~TimerTest() override
    {
        TimerExtent::DeleteAll();
        QOVAGNLogger::LogAction = nullptr;
    }

    int Add(
        char letter, float seconds, int cycle, std::function<void()> then = [] {})
    {
        return TimerExtent::AddTimer(
            "", seconds,
            [=, this] {
                m_Fired += letter;
                then();
            },
            cycle);
    }
    std::string Ticks(std::initializer_list<float> deltas) // what fired, a bar behind each tick
    {
        for (const float delta : deltas) {
            TimerExtent::tick(delta);
            m_Fired += '|';
        }
        // Leaves the record empty, so the next call reports its own ticks alone.
        return std::exchange(m_Fired, "");
    }

    std::string m_Fired;
};

TEST_F(TimerTest, FiresAsOftenAsAskedAndCatchesUp)
{
    Add('o', 1, 1);
    Add('z', 0, 0);
    Add('c', 0.3f, 3);
    // After three ticks of 0.4 the clock stands at 1.2, past the 1 of "o"; "c" is then due for the
    // third and last time.
    EXPECT_EQ(Ticks({0.4f, 0.4f, 0.4f, 9}), "zc|c|oc||");
    const int loop = Add('l', 1, TimerExtent::kForever);
    // The 3.5 seconds hold three firings, paid out one per tick even when no time passes; the
    // remaining 0.5 needs the last tick.
    EXPECT_EQ(Ticks({3.5f, 0, 0, 0, 0.5f}), "l|l|l||l|");
    EXPECT_EQ(TimerExtent::RemoveTimerByID(loop), 1);
    EXPECT_EQ(TimerExtent::RemoveTimerByID(loop), -1);
}

TEST_F(TimerTest, HandlersMayRemoveFailAndEndEverything)
{
    Add('a', 0, TimerExtent::kForever, [] { TimerExtent::RemoveTimerByID(1), TimerExtent::RemoveTimerByID(3); });
    Add('b', 0, 1, [] { throw std::runtime_error("broken"); });
    Add('c', 0, 1);
    Add('d', 0, 1, [&] {
        TimerExtent::DeleteAll();
        for (int id = 1; id <= 5; ++id)
            EXPECT_EQ(Add('n', 0, 1), id);
    });
    Add('e', 0, 1);
    // "a" removes itself and "c", the exception of "b" is caught, and "d" clears everything, so
    // "e" is lost and the new timers wait for the next tick.
    EXPECT_EQ(Ticks({1, 1, 1}), "abd|nnnnn||");
}

TEST_F(TimerTest, OneThatAddsItselfAgainLetsTheTickEnd)
{
    std::function<void()> again = [&] { Add('a', 0, 1, again); };
    again();
    // Each tick fires the waiting timer and the one it adds; the third waits.
    EXPECT_EQ(Ticks({1, 1}), "aa|aa|");
}

} // namespace
