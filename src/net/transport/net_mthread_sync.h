// The way back: actions that the network thread posts for game code. The hub runs them first in its frame step.
#pragma once
#include <deque>
#include <functional>
#include <mutex>
#include <source_location>
#include <thread>

namespace BaseUtil {

class NetMThreadSync {
public:
    NetMThreadSync() : m_MainThreadId(std::this_thread::get_id()) {}

    // Any thread; from the main thread: runs inside the call.
    void Post(std::function<void()> action, std::source_location from = std::source_location::current());
    // Everything posted, also what comes meanwhile. An exception leaves the call; the rest stays for the next one.
    void Update();
    bool IsMainThread() const { return m_MainThreadId == std::this_thread::get_id(); }

private:
    const std::thread::id m_MainThreadId; // of the thread that made it
    std::mutex m_Lock;
    std::deque<std::function<void()>> m_Queue; // guarded by m_Lock
};

} // namespace BaseUtil
