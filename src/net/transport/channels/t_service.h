// Connections over TCP.
#pragma once
#include "src/net/transport/channels/stream_service.h"
#include "src/net/transport/streams/circular_buffer.h"

namespace BaseUtil {

// Makes both kinds of channel: AddChannel those that dial, OnAccepted those that a peer has
// opened.
class TService : public AStreamService {
public:
    using AStreamService::AStreamService;
    std::shared_ptr<AChannel> AddChannel(const std::string& address) override;

private:
    void OnAccepted(tcp::socket socket) override;
    void OnAcceptFailed(const ErrorCode& error) override;
};

class TChannel : public AStreamChannel {
public:
    TChannel(TService& service, IPEndPoint host);
    TChannel(TService& service, tcp::socket socket);

    std::string ToString() const override; // "type BaseUtil.TChannel, id 1, way Connect, remote 127.0.0.1:7000"
    void Start() override;

protected:
    // Before the connect, or while a send step is pending, the bytes only join the buffer.
    void Write(const uint8_t* bytes, int32_t length) override;
    // Bytes the socket has not taken yet; what the system still holds for the peer is not counted.
    int64_t Unsent() const override { return m_SendBuffer.Length(); }
    tcp::socket& Socket() override { return m_Socket; }
    void Recv() override;
    void SendNext() override;

private:
    void Connect(const IPEndPoint& remoteEndPoint);
    void OnRecv(const ErrorCode& error, int32_t length);
    void OnSent(const ErrorCode& error);

    IPEndPoint m_RemoteEndPoint; // until the connect its host may be a name
    tcp::socket m_Socket;
    CircularBuffer m_SendBuffer;
    // Set by Start and cleared by the connect's result, unless the channel was disposed meanwhile.
    bool m_IsConnecting = false;
};

} // namespace BaseUtil
