/*
 * Starts, steps, resets and shuts down the parts of the network layer in a fixed order. Init and
 * Dispose both pass through Reset, which ends the network thread before it handles what is left
 * for the main thread.
 */
#include "src/net/message/net_center.h"

#include "src/net/message/net_message_factory.h"
#include "src/net/transport/log_net.h"

namespace BaseUtil {

void NetCenter::Init()
{
    LogNet::Trace("{0}.Init", *this);
    Reset(ToString() + ".Init");
    m_CallCenter.Init();
    MessageRegister::RegisterEvents(); // before the thread that reads them
    m_NTSync.Init();
}

void NetCenter::Update(const tick_t& curTick)
{
    m_MTSync.Update();
    m_CallCenter.Update(curTick);
}

void NetCenter::Reset(const std::string& reason)
{
    LogNet::Trace("{0}.Reset", *this);
    m_CallCenter.Reset(reason);
    m_Stat.Reset();
    m_NTSync.Reset();
    m_MTSync.Update(); // its last words concern nobody any more, but hold connections
    NetMessageFactory::Reset();
}

void NetCenter::Dispose()
{
    if (IsDisposed())
        return;
    ASingleton::Dispose();
    LogNet::Trace("{0}.Dispose", *this);
    Reset(ToString() + ".Dispose");
    m_CallCenter.Dispose();
    m_Stat.Dispose();
}

std::shared_ptr<const NetworkCfgInfoDc> NetCenter::CfgInfo() const
{
    std::lock_guard lock(m_Lock);
    return m_CfgInfo;
}

void NetCenter::SetCfgInfo(std::shared_ptr<const NetworkCfgInfoDc> cfgInfo)
{
    std::lock_guard lock(m_Lock);
    // Null is ignored, so CfgInfo always has settings to return; readers keep the old ones alive
    // through their own pointer.
    if (cfgInfo)
        m_CfgInfo = std::move(cfgInfo);
}

} // namespace BaseUtil
