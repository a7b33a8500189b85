/*
 * Checks how ParallelJob shares out work: each index served once, the limit on workers, the single
 * job on the caller's thread, the early stop, the wrapped exception and ranges without random
 * access. Results are gathered in atomics because the jobs run on several threads at once.
 */
#include "src/for_native_callers/parallel_job.h"

#include "engine/device/facts.h"

#include <gtest/gtest.h>

#include <atomic>
#include <list>
#include <numeric>
#include <set>
#include <thread>

namespace {

TEST(ParallelJob, EveryIndexIsServedOnceByAsManyAsAllowed)
{
    tessel::Facts::Now().SystemInfo.ProcessorCount = 8;
    // Limits of 0 and -1 mean no limit, and 100 is cut to the 8 processors set above.
    for (auto [threads, expected] : {std::pair{2, 2}, {0, 8}, {-1, 8}, {100, 8}}) {
        std::vector<std::atomic<int>> served(1000);
        std::atomic<int> highest{0};
        int workers = 0;
        ParallelJob::For(
            1000, [&](int count) { workers = count; },
            [&](int index, int worker) {
                ++served[index];
                // Raises the maximum without a lock: a failed exchange reloads `seen`, and the
                // loop ends once the stored value is no smaller than this worker.
                for (int seen = highest; worker > seen && !highest.compare_exchange_weak(seen, worker);) {
                }
            },
            threads);
        EXPECT_EQ(workers, expected);
        EXPECT_LT(highest, expected);
        for (auto& count : served)
            ASSERT_EQ(count, 1);
    }
}

TEST(ParallelJob, ASingleJobRunsOnTheCallersThread)
{
    auto here = std::this_thread::get_id();
    int workers = 0;
    ParallelJob::For(
        1, [&](int count) { workers = count; }, [&](int) { EXPECT_EQ(std::this_thread::get_id(), here); });
    EXPECT_EQ(workers, 1);
    EXPECT_THROW(ParallelJob::For(1, [](int) { throw std::out_of_range("as it is"); }), std::out_of_range);
    ParallelJob::For(
        0, [&](int count) { workers = count; }, [](int) { FAIL(); });
    ParallelJob::For(
        -5, [&](int count) { workers = count; }, [](int) { FAIL(); });
    // Still the 1 from the first run, since with no jobs the begin callback is not called either.
    EXPECT_EQ(workers, 1);
}

TEST(ParallelJob, FalseStopsTheRun)
{
    std::atomic<int> done{0};
    ParallelJob::For(
        1'000'000, [&](int index) { return ++done, index != 10; }, 2);
    EXPECT_LT(done, 1'000'000);
}

TEST(ParallelJob, AnErrorArrivesWrapped)
{
    try {
        ParallelJob::For(100, [](int index) {
            if (index == 50)
                throw std::out_of_range("inner");
        });
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "error occurred");
        EXPECT_THROW(std::rethrow_if_nested(error), std::out_of_range);
    }
}

TEST(ParallelJob, ElementsOfAnyRange)
{
    std::list<int> numbers(500);
    std::iota(numbers.begin(), numbers.end(), 1);
    std::atomic<int> sum{0};
    ParallelJob::Foreach(numbers, [&](int number) { sum += number; });
    // 1 to 500 add up to 500 * 501 / 2 = 125250.
    EXPECT_EQ(sum, 125250);
    // A count of 1 takes the path that does one step on the caller's thread, so only the first
    // element, 1, is added.
    ParallelJob::Foreach(
        numbers, [&](int number) { sum += number; }, 0, 1); // told that there is one
    EXPECT_EQ(sum, 125251);
    ParallelJob::Foreach(std::list<int>(), [](int) { FAIL(); });
}

} // namespace
