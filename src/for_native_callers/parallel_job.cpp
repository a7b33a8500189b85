/*
 * Spreads jobs over worker threads and returns once they have ended. RunIndexed turns a range of
 * indices into a step that claims the next one, and Run lets each worker repeat the step until one
 * of them answers false or throws, which ends the run for all. Jobs already begun are still
 * finished.
 */
#include "src/for_native_callers/parallel_job.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/device/system_info.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <stdexcept>
#include <thread>
#include <vector>

void ParallelJob::RunIndexed(int32_t count, const Begin& begin, const std::function<bool(int32_t, int32_t)>& proc,
                             int32_t threads)
{
    if (count == 1) {
        if (begin)
            begin(1);
        proc(0, 0);
    } else if (count > 1) {
        std::atomic<int32_t> next{0};
        Run(
            count, begin,
            [&](int32_t worker) {
                // The atomic increment gives an index to one worker only; a value at or past the
                // count means that no job is left.
                const int32_t index = next++;
                return index < count && proc(index, worker);
            },
            threads);
    }
}

void ParallelJob::Run(int32_t count, const Begin& begin, const std::function<bool(int32_t)>& step, int32_t threads)
{
    // With 8 processors, 1000 jobs and a limit of 2 there are 2 workers. A limit or count of 0 or
    // less does not narrow the number.
    int32_t workers = std::max(1, tessel::SystemInfo::GetProcessorCount());
    for (int32_t limit : {threads, count})
        if (limit > 0)
            workers = std::min(workers, limit);
    LogWrapper::LogDebug(
        [&] { return tessel::Format("parallel jobs begin, thread count: {0}, job count: {1}", workers, count); });
    if (begin)
        begin(workers);
    const int64_t start = tessel::Clock::Nanoseconds();

    std::atomic<bool> isOver{false};
    std::mutex lock;
    std::exception_ptr failure; // guarded by the lock
    auto fail = [&] {
        std::lock_guard guard(lock);
        // If several workers fail, the last to get the lock is the one reported.
        failure = std::current_exception();
        isOver = true;
    };
    auto work = [&](int32_t worker) {
        try {
            while (!isOver)
                if (!step(worker))
                    isOver = true; // also when the jobs have run out: nobody else will find one
        } catch (...) {
            fail();
            LogWrapper::LogError(LogWrapper::Args2Str({tessel::TextOf(std::current_exception())}));
        }
    };
    {
        // The end of this block joins the threads, so what they hold by reference outlives them,
        // and `failure` can be read below without the lock.
        std::vector<std::jthread> running;
        try {
            for (int32_t worker = 0; worker < workers; ++worker)
                running.emplace_back(work, worker);
        } catch (...) { // the system has no thread left: those that run must end
            fail();
        }
    }
    LogWrapper::LogDebug([&] {
        return tessel::Format("parallel jobs finished, total: {0}s",
                              float(tessel::Clock::Nanoseconds() - start) * 1e-9f);
    });
    if (failure) {
        try {
            std::rethrow_exception(failure);
        } catch (...) {
            std::throw_with_nested(std::runtime_error("error occurred"));
        }
    }
}
