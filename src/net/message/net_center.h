// The hub of the network layer: owns the network thread, the way back to the main thread, the callers, the statistics
// and the settings. The boot component starts it once and steps it every frame.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/net/message/net_call_center.h"
#include "src/net/transport/net_mthread_sync.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_thread_sync.h"
#include "src/net/transport/network_cfg_info_dc.h"

namespace BaseUtil {

class NetCenter : public ASingleton<NetCenter> {
public:
    void Init();
    void Update(const tick_t& curTick);    // first what connections report, then each caller
    void Reset(const std::string& reason); // returns when the network thread has ended
    void Dispose() override;

    NetCallCenter& CallCenter() { return m_CallCenter; }
    NetMThreadSync& MTSync() { return m_MTSync; }
    NetThreadSync& NTSync() { return m_NTSync; }
    NetStatistics& Stat() { return m_Stat; }
    const NetContext& Context() const { return m_Context; }
    std::shared_ptr<const NetworkCfgInfoDc> CfgInfo() const; // any thread
    void SetCfgInfo(std::shared_ptr<const NetworkCfgInfoDc> cfgInfo);
    std::string ToString() const { return "BaseUtil.NetCenter"; }

private:
    friend class NonPublicCtor<NetCenter>;
    NetCenter() = default;

    mutable std::mutex m_Lock;
    std::shared_ptr<const NetworkCfgInfoDc> m_CfgInfo = std::make_shared<NetworkCfgInfoDc>(); // guarded by m_Lock

    // In this order: the thread's last work still uses what stands before it.
    NetStatistics m_Stat;
    NetContext m_Context{m_NTSync, m_Stat, [this] { return CfgInfo(); }};
    NetMThreadSync m_MTSync;
    NetThreadSync m_NTSync;
    NetCallCenter m_CallCenter;
};

} // namespace BaseUtil

using BaseUtil::NetCenter;
