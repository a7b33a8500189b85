// Runs one job an index, or one an element, on several threads, and comes back when all are done.
//
//   ParallelJob::For(files.size(), [&](int index) { Hash(files[index]); });          // on every processor
//   ParallelJob::For(1000, [&](int index, int worker) { return Try(index); }, 2);    // on two at most; false: no more
//
// An exception in a job stops the run and leaves the call as "error occurred" with the job's own one nested in it; that
// of a single job, which runs on the caller's thread, leaves as it is.
#pragma once
#include <cstdint>
#include <functional>
#include <iterator>
#include <mutex>
#include <type_traits>

class ParallelJob {
public:
    // Called before any job with the number of workers.
    using Begin = std::function<void(int32_t workers)>;

    // `proc` takes the index, or index and worker, and may answer false. `threads`: at most so many; 0: one a
    // processor.
    template <class F>
    static void For(int32_t count, F proc, int32_t threads = 0)
    {
        For(count, Begin(), std::move(proc), threads);
    }
    template <class F>
    static void For(int32_t count, const Begin& begin, F proc, int32_t threads = 0)
    {
        RunIndexed(
            count, begin, [&](int32_t index, int32_t worker) { return Call(proc, index, worker); }, threads);
    }

    // Each element of a range once, also of one that can be walked only once. `count`: their number when it is known,
    // else -1.
    template <class R, class F>
    static void Foreach(R&& range, F proc, int32_t threads = 0, int32_t count = -1, const Begin& begin = nullptr)
    {
        auto at = std::begin(range);
        const auto end = std::end(range);
        using Element = std::remove_cvref_t<decltype(*at)>;
        std::mutex lock; // guards `at`
        bool isEnd = at == end;
        auto step = [&](int32_t worker) {
            std::unique_lock guard(lock);
            if (isEnd)
                return false;
            Element element = *at;
            isEnd = ++at == end;
            guard.unlock();
            return Call(proc, element, worker);
        };
        if (count == 1) {
            if (begin)
                begin(1);
            step(0);
        } else if (count != 0) {
            Run(count, begin, step, threads);
        }
    }

private:
    template <class F, class T>
    static bool Call(F& proc, T& item, int32_t worker)
    {
        auto call = [&] {
            if constexpr (std::is_invocable_v<F&, T&, int32_t>)
                return proc(item, worker);
            else
                return proc(item);
        };
        if constexpr (std::is_void_v<decltype(call())>)
            return call(), true;
        else
            return call();
    }

    static void RunIndexed(int32_t count, const Begin& begin, const std::function<bool(int32_t, int32_t)>& proc,
                           int32_t threads);
    // `step` does the next job; false: there is none, or the run is to stop.
    static void Run(int32_t count, const Begin& begin, const std::function<bool(int32_t worker)>& step,
                    int32_t threads);
};
