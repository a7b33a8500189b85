/*
 * Brings actions from other threads to the main one, in the order they were posted. Post appends
 * under the lock; Update takes one action at a time from the front and runs it, until the queue is
 * empty.
 */
#include "src/net/transport/net_mthread_sync.h"

#include "engine/core/type.h"
#include "src/base/log/invoked.h"
#include "src/net/transport/log_net.h"

namespace BaseUtil {

void NetMThreadSync::Post(std::function<void()> action, std::source_location from)
{
    LogNet::Trace([&] { // built only when written: this is on every message's way
        return tessel::Format("{0}.Post method {1}, from {2}", tessel::ClassName(typeid(*this)), Invoked::Mod(from),
                              Invoked::Cls(from));
    });
    // Skips the queue, so an action posted on the main thread runs before those still waiting from
    // other threads.
    if (IsMainThread())
        return action();
    std::lock_guard lock(m_Lock);
    m_Queue.push_back(std::move(action));
}

void NetMThreadSync::Update()
{
    while (true) {
        std::function<void()> action;
        {
            std::lock_guard lock(m_Lock);
            if (m_Queue.empty())
                return;
            action = std::move(m_Queue.front());
            m_Queue.pop_front();
        }
        // Runs with the lock released, so other threads can post meanwhile and an action may
        // itself call Update. It has already left the queue: one that throws is not run again.
        action();
    }
}

} // namespace BaseUtil
