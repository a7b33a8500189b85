/*
 * Remembers which thread is the main one and runs actions there that were posted from any thread.
 * Until Adopt is called, the thread that initialized the statics counts as main.
 */
#include "engine/core/main_thread.h"

#include "engine/core/log.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

namespace tessel {

namespace {
std::atomic<std::thread::id> s_Main{std::this_thread::get_id()};
std::mutex s_PostedLock;
std::vector<std::function<void()>> s_Posted; // guarded by s_PostedLock
} // namespace

void MainThread::Adopt()
{
    s_Main = std::this_thread::get_id();
}

bool MainThread::IsCurrent()
{
    return s_Main.load(std::memory_order_relaxed) == std::this_thread::get_id();
}

void MainThread::Post(std::function<void()> action)
{
    std::lock_guard lock(s_PostedLock);
    s_Posted.push_back(std::move(action));
}

void MainThread::RunPosted()
{
    std::vector<std::function<void()>> now;
    {
        std::lock_guard lock(s_PostedLock);
        // Actions run without the lock and may post again; what they post waits for the next call.
        now.swap(s_Posted);
    }
    for (auto& action : now) {
        try {
            action();
        } catch (...) {
            Log::CurrentException("an action posted to the main thread");
        }
        action = nullptr; // what it holds goes before the next one runs
    }
}

void MainThread::DropPosted()
{
    // Declared before the lock, so the actions are destroyed after it is released, and a
    // destructor among them may call Post.
    std::vector<std::function<void()>> now;
    std::lock_guard lock(s_PostedLock);
    now.swap(s_Posted);
}

} // namespace tessel
