// Connections over WebSocket: every send is one binary message, and where a message ends means nothing to the layers
// above. "wss" checks the server's certificate against the system's roots, and its name.
#pragma once
#include "src/net/transport/channels/channel.h"
#include "src/net/transport/channels/sockets.h"

namespace BaseUtil {

class NetThreadSync;

class WService : public AService, public std::enable_shared_from_this<WService> {
public:
    explicit WService(NetThreadSync& thread) : m_Thread(thread) {}
    void Listen(const IPEndPoint& endPoint); // without encryption; throws when it cannot
    ~WService() override { Dispose(); }

    std::shared_ptr<AChannel> AddChannel(const std::string& address) override; // "wss://game.example:443"
    IPEndPoint LocalEndPoint() const override;
    void Dispose() override;

    NetThreadSync& Thread() const { return m_Thread; }

private:
    void Accept();

    NetThreadSync& m_Thread;
    std::unique_ptr<tcp::acceptor> m_Acceptor;
};

} // namespace BaseUtil
