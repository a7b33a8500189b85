// What the services over TCP and over WebSocket share: a listening socket that accepts one peer after the other.
#pragma once
#include "src/net/transport/channels/channel.h"
#include "src/net/transport/channels/sockets.h"

namespace BaseUtil {

class NetThreadSync;

class AStreamService : public AService, public std::enable_shared_from_this<AStreamService> {
public:
    explicit AStreamService(NetThreadSync& thread) : m_Thread(thread) {}
    ~AStreamService() override { Dispose(); }

    void Listen(const IPEndPoint& endPoint); // without encryption; throws when it cannot
    IPEndPoint LocalEndPoint() const override { return FromSystem(m_Acceptor->local_endpoint()); }
    void Dispose() override;

    NetThreadSync& Thread() const { return m_Thread; }

private:
    void Accept();
    virtual void OnAccepted(tcp::socket socket) = 0;
    virtual void OnAcceptFailed(const ErrorCode& error) = 0;

    NetThreadSync& m_Thread;
    std::unique_ptr<tcp::acceptor> m_Acceptor;
};

} // namespace BaseUtil
