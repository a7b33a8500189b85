// All that connections need from above. The hub builds it, and keeps it until the last connection is gone.
#pragma once
#include "src/net/transport/net_addr_info.h"

#include <functional>

namespace BaseUtil {

class AService;
class NetStatistics;
class NetThreadSync;
struct NetworkCfgInfoDc;

// The connecting form of a transport's service; none for a protocol that does not exist.
std::unique_ptr<AService> MakeService(NetThreadSync& thread, NetworkProtocol protocol);

struct NetContext {
    NetThreadSync& NTSync;
    NetStatistics& Stat;
    // The record of the moment, asked for at every check on the network thread: a new one acts from the next pass on.
    std::function<std::shared_ptr<const NetworkCfgInfoDc>()> CfgInfo;
    std::function<std::unique_ptr<AService>(NetThreadSync&, NetworkProtocol)> ServiceMaker = MakeService;
    int32_t MaxFrameSize = 16 << 20; // a peer that announces a larger one is cut off
};

} // namespace BaseUtil
