// Stands between a client and a server that talk in datagrams, and lets things happen to them, both ways.
#pragma once
#include "src/net/transport/channels/net_addr_helper.h"
#include "tools/publisher/mishaps.h"

#include <memory>

namespace BaseUtil {
class NetThreadSync;
}

class DatagramRelay {
public:
    // On the thread's own sockets; made, stepped and destroyed there.
    // Clients reach it at this port of 127.0.0.1.
    DatagramRelay(BaseUtil::NetThreadSync& thread, uint16_t port, const BaseUtil::IPEndPoint& server, Odds odds);
    ~DatagramRelay();

    void Update(); // once a pass

private:
    struct Sockets;
    std::shared_ptr<Sockets> m_Sockets;
};
