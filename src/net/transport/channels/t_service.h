// Connections over TCP.
#pragma once
#include "src/net/transport/channels/stream_service.h"
#include "src/net/transport/streams/circular_buffer.h"

namespace BaseUtil {

class TService : public AStreamService {
public:
    using AStreamService::AStreamService;
    std::shared_ptr<AChannel> AddChannel(const std::string& address) override;

private:
    void OnAccepted(tcp::socket socket) override;
    void OnAcceptFailed(const ErrorCode& error) override;
};

class TChannel : public AChannel, public std::enable_shared_from_this<TChannel> {
public:
    TChannel(TService& service, IPEndPoint host);
    TChannel(TService& service, tcp::socket socket);

    std::string ToString() const override; // "type BaseUtil.TChannel, id 1, way Connect, remote 127.0.0.1:7000"
    void Start() override;
    void Send(const uint8_t* bytes, int32_t length) override;
    void Dispose() override;

private:
    void Connect(const IPEndPoint& remoteEndPoint);
    void Recv();
    void WriteSome(ErrorCode& error);
    void SendNext();

    static constexpr int32_t kRecvSize = 131072;

    TService& m_Service;
    IPEndPoint m_RemoteEndPoint; // until the connect its host may be a name
    tcp::socket m_Socket;
    std::unique_ptr<HostLookup> m_Lookup;
    const std::unique_ptr<uint8_t[]> m_RecvBuffer = std::make_unique_for_overwrite<uint8_t[]>(kRecvSize);
    CircularBuffer m_SendBuffer;
    bool m_IsConnecting = false, m_IsConnected = false, m_IsRecving = false, m_IsSending = false;
};

} // namespace BaseUtil
