/*
 * Runs work on a pool that grows with demand. RunInBackground queues an operation, a thread takes
 * it from the front, runs it outside the lock and marks it done, even after an error. Stopping
 * empties the queue before the threads end.
 */
#include "engine/core/operation.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace tessel {

RealSeconds::RealSeconds(float seconds) : m_End(Clock::Nanoseconds() + int64_t(double(seconds) * 1e9)) {}

// The end was fixed at construction, so the runner's seconds play no part.
bool RealSeconds::IsOver(float)
{
    return Clock::Nanoseconds() >= m_End;
}

namespace {

class Background : public AsyncOp {
public:
    explicit Background(std::function<void()> work) : m_Work(std::move(work)) {}
    void Run()
    {
        try {
            m_Work();
        } catch (...) {
            Log::CurrentException("background work");
        }
        // What the work captured is released before the operation counts as done, so whoever sees
        // IsDone no longer shares it with this thread.
        m_Work = nullptr;
        Finish();
    }

private:
    std::function<void()> m_Work;
};

class Pool {
public:
    ~Pool() { Stop(); }

    void Add(std::shared_ptr<Background> work)
    {
        std::lock_guard lock(m_Lock);
        m_Waiting.push_back(std::move(work));
        size_t most = std::max(1u, std::thread::hardware_concurrency());
        // A woken thread counts as idle until it holds the lock, but its work still counts as
        // waiting too, so the comparison holds: with 2 idle and 3 waiting, one more thread starts.
        if (m_Idle < m_Waiting.size() && m_Threads.size() < most)
            m_Threads.emplace_back([this] { Serve(); });
        m_Changed.notify_one();
    }

    void Stop()
    {
        std::vector<std::thread> threads;
        {
            std::lock_guard lock(m_Lock);
            m_Stopping = true;
            threads.swap(m_Threads);
            m_Changed.notify_all();
        }
        // Joined without the lock, which the threads need to empty the queue and leave.
        for (auto& thread : threads)
            thread.join();
        m_Stopping = false;
    }

private:
    void Serve()
    {
        std::unique_lock lock(m_Lock);
        while (true) {
            ++m_Idle;
            m_Changed.wait(lock, [&] { return m_Stopping || !m_Waiting.empty(); });
            --m_Idle;
            if (m_Waiting.empty())
                return; // stopping, and everything is done
            auto work = std::move(m_Waiting.front());
            m_Waiting.pop_front();
            lock.unlock();
            work->Run();
            // Dropped before locking, as this may be the last owner and would then destroy the
            // operation under the lock.
            work.reset();
            lock.lock();
        }
    }

    std::mutex m_Lock; // guards the rest
    std::condition_variable m_Changed;
    std::deque<std::shared_ptr<Background>> m_Waiting;
    size_t m_Idle = 0;
    bool m_Stopping = false;
    std::vector<std::thread> m_Threads;
};

Pool& ThePool()
{
    static Pool pool;
    return pool;
}

} // namespace

std::shared_ptr<AsyncOp> RunInBackground(std::function<void()> work)
{
    auto op = std::make_shared<Background>(std::move(work));
    ThePool().Add(op);
    return op;
}

void StopBackground()
{
    ThePool().Stop();
}

} // namespace tessel
