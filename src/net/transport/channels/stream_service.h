// What TCP and WebSocket share: a listening socket that accepts one peer after the other, and how a channel reads,
// waits and ends.
#pragma once
#include "src/net/transport/channels/channel.h"
#include "src/net/transport/channels/sockets.h"

#include <optional>

#include <boost/asio/steady_timer.hpp>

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

// A socket that is closed with unread bytes is reset, and what has not left yet is lost. So the end takes its time, up
// to a second: what was sent goes out, the sending side is shut, and all that still comes is read and dropped until the
// peer has closed too.
class AStreamChannel : public AChannel, public std::enable_shared_from_this<AStreamChannel> {
public:
    void Dispose() override;

protected:
    AStreamChannel(AStreamService& service, ChannelWay way)
        : AChannel(service, way), m_Thread(service.Thread()), m_IsConnected(way == ChannelWay::Accept)
    {
    }

    virtual tcp::socket& Socket() = 0;
    virtual void Recv() = 0; // once; then OnRecv
    // Sends what waits, one thing after the other while m_IsSending, and then calls Sent.
    virtual void SendNext() = 0;

    void ReadOn() override; // unless it reads already
    void RecvAgain();       // after each receive that went well
    void Sent();            // nothing waits any more
    void CloseSocket();

    static constexpr int32_t kRecvSize = 131072;

    NetThreadSync& m_Thread;
    std::unique_ptr<HostLookup> m_Lookup;
    const std::unique_ptr<uint8_t[]> m_RecvBuffer = std::make_unique_for_overwrite<uint8_t[]>(kRecvSize);
    bool m_IsConnected, m_IsRecving = false, m_IsSending = false;

private:
    void Drop();

    struct Farewell {
        asio::steady_timer m_Timer;
        std::shared_ptr<const void> m_Token; // the thread waits for it
    };
    std::optional<Farewell> m_Farewell;
};

} // namespace BaseUtil
