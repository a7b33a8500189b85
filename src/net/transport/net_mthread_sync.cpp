#include "src/net/transport/net_mthread_sync.h"

#include "engine/core/type.h"
#include "src/base/invoked.h"
#include "src/net/transport/log_net.h"

namespace BaseUtil {

void NetMThreadSync::Post(std::function<void()> action, std::source_location from)
{
    LogNet::Trace([&] {
        return tessel::ClassName(typeid(*this)) + ".Post method " + Invoked::Mod(from) + ", from " + Invoked::Cls(from);
    });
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
        action();
    }
}

} // namespace BaseUtil
