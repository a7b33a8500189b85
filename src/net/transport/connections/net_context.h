// All that connections need from above. The hub builds it, and keeps it until the last connection is gone.
#pragma once
#include "src/net/transport/channels/net_addr_info.h"

#include <functional>

namespace BaseUtil {

class AService;
class NetStatistics;
class NetThreadSync;
struct IPEndPoint;
struct NetworkCfgInfoDc;

// The service of a transport, none for a protocol that does not exist. With an end point it accepts connections there,
// and throws when it cannot; else it makes them.
std::shared_ptr<AService> MakeService(NetThreadSync& thread, NetworkProtocol protocol,
                                      const IPEndPoint* listenAt = nullptr);

struct NetContext {
    NetThreadSync& NTSync;
    NetStatistics& Stat;
    // The record of the moment, asked for at every check on the network thread: a new one acts from the next pass on.
    std::function<std::shared_ptr<const NetworkCfgInfoDc>()> CfgInfo;
    std::function<std::shared_ptr<AService>(NetThreadSync&, NetworkProtocol, const IPEndPoint*)> ServiceMaker =
        MakeService;
    int32_t MaxFrameSize = 16 << 20; // a peer that announces a larger one is cut off
};

} // namespace BaseUtil
