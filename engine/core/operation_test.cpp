/*
 * Covers background work, operations finished on demand, actions posted to the main thread, log
 * handlers and the virtual clock. The log handler and the clock are shared state, so the tests
 * that change them put them back.
 */
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/core/operation.h"

#include <gtest/gtest.h>

#include <numeric>
#include <stdexcept>
#include <vector>

namespace tessel {
namespace {

TEST(Background, EndsEverythingItWasGivenAndReportsErrors)
{
    std::atomic<int> sum{0};
    std::vector<std::shared_ptr<AsyncOp>> ops;
    for (int i = 0; i < 200; ++i)
        ops.push_back(RunInBackground([&, i] { sum += i; }));
    auto failing = RunInBackground([] { throw std::runtime_error("disk gone"); });
    StopBackground();
    // 0 + 1 + ... + 199 = 19900, so nothing queued was lost when the pool stopped.
    EXPECT_EQ(sum, 19900);
    EXPECT_TRUE(failing->IsDone());
    std::string error;
    Log::s_OnEntry = [&](const LogEntry& entry) { error += entry.m_Text; };
    Log::FirePending(); // entries of other threads wait for the main thread
    Log::s_OnEntry.Clear();
    EXPECT_EQ(error, "disk gone");
    // The pool must start new threads after a stop.
    RunInBackground([&] { sum = 1; });
    StopBackground();
    EXPECT_EQ(sum, 1);
}

TEST(Operation, AskingForTheResultFinishesIt)
{
    int runs = 0;
    Operation<int> op([&] { return ++runs; });
    EXPECT_FALSE(op.IsDone());
    EXPECT_EQ(op.Result(), 1);
    // The second call returns the kept result; running the work again would give 2.
    EXPECT_EQ(op.Result(), 1);
    EXPECT_TRUE(op.IsOver(0));
}

TEST(MainThread, RunsOnlyWhatWasPostedBeforeAndGoesOnAfterAnError)
{
    std::string trace;
    MainThread::Post([&] {
        trace += 'a';
        // Posted while the queue is being run, so it waits for the next RunPosted: "ab" first,
        // then "abc".
        MainThread::Post([&] { trace += 'c'; });
    });
    MainThread::Post([] { throw std::runtime_error("one bad action"); });
    MainThread::Post([&] { trace += 'b'; });
    MainThread::RunPosted();
    EXPECT_EQ(trace, "ab");
    MainThread::RunPosted();
    EXPECT_EQ(trace, "abc");
}

TEST(Log, AnEntryWrittenInsideAHandlerIsNotFiredAgain)
{
    int calls = 0;
    Log::s_OnEntry = [&](const LogEntry&) {
        ++calls;
        // Were this entry fired as well, the handler would call itself without end.
        Log::Error("from the handler");
    };
    Log::Error("first");
    EXPECT_EQ(calls, 1);
    Log::s_OnEntry.Clear();
}

TEST(Clock, VirtualTimeStandsStillAndItsWallMayBeSet)
{
    const int64_t before = Clock::Nanoseconds();
    Clock::UseVirtual(1000);
    const int64_t start = Clock::Nanoseconds();
    EXPECT_GE(start, before);
    Clock::Advance(2'000'000);
    // 2,000,000 nanoseconds are 2 milliseconds, so the wall goes from 1000 to 1002.
    EXPECT_EQ(Clock::WallMilliseconds(), 1002);
    Clock::SetWall(50);
    EXPECT_EQ(Clock::WallMilliseconds(), 50);
    // Setting the wall leaves the running time alone.
    EXPECT_EQ(Clock::Nanoseconds(), start + 2'000'000);
    Clock::UseReal();
}

} // namespace
} // namespace tessel
