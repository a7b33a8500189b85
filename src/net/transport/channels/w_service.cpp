#include "src/net/transport/channels/w_service.h"

#include "engine/data/text.h"
#include "src/net/transport/channels/either_stream.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <deque>

#include <boost/asio/steady_timer.hpp>
#include <boost/beast/websocket.hpp>

namespace BaseUtil {

namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;

class WChannel : public AChannel, public std::enable_shared_from_this<WChannel> {
public:
    WChannel(WService& service, bool encrypted)
        : AChannel(service, ChannelWay::Connect),
          m_Service(service),
          m_WebSocket(tcp::socket(service.Thread().Io()), encrypted)
    {
        Prepare();
    }
    WChannel(WService& service, tcp::socket socket)
        : AChannel(service, ChannelWay::Accept), m_Service(service), m_WebSocket(std::move(socket), false)
    {
        ErrorCode gone;
        Socket().set_option(tcp::no_delay(true), gone);
        Prepare();
    }

    void Connect(const IPEndPoint& host); // its `ip` may be a name
    void Accept(std::function<void(const ErrorCode&)> done);
    void HandshakeDone(const ErrorCode& error); // the end of a connect, good or bad

    void Start() override
    {
        if (!m_IsConnected || IsDisposed() || std::exchange(m_IsRecving, true))
            return;
        Recv();
        SendNext();
    }
    void Send(const uint8_t* bytes, int32_t length) override
    {
        if (IsDisposed())
            return;
        m_Queue.emplace_back(bytes, bytes + length);
        SendNext();
    }
    void Dispose() override;

private:
    static constexpr size_t kTooBig = 65536; // bytes of one receive; a message may come in any number of them
    static constexpr size_t kRecvSize = 131072;
    static constexpr std::chrono::seconds kLinger{1}; // for what is still queued at the end, when the peer is slow

    void Prepare();
    void Secure(const ErrorCode& error); // the steps of a connect, each with the last one's result
    void Upgrade(const ErrorCode& error);
    void Fail(const char* where, const ErrorCode& error);
    void Recv();
    void OnRecv(const ErrorCode& error, size_t length);
    void ReportPeerReset();
    void SendNext();
    void CloseSocket();
    tcp::socket& Socket() { return m_WebSocket.next_layer().Socket(); }

    WService& m_Service;
    websocket::stream<EitherStream, false> m_WebSocket; // compresses nothing
    std::unique_ptr<HostLookup> m_Lookup;
    std::string m_Host, m_Header; // what the certificate must name; what the request does
    const std::unique_ptr<uint8_t[]> m_RecvBuffer = std::make_unique_for_overwrite<uint8_t[]>(kRecvSize);
    std::deque<std::vector<uint8_t>> m_Queue; // messages to send; the first is on its way while sending
    std::optional<asio::steady_timer> m_Linger;
    bool m_IsConnected = false, m_IsRecving = false, m_IsSending = false, m_IsOver = false;
};

void WChannel::Prepare()
{
    m_WebSocket.binary(true);
    m_WebSocket.read_message_max(0); // receives are measured here, so that the peer is told why
    // The library would tell of a close message only when the peer has ended the connection too.
    m_WebSocket.control_callback([this](websocket::frame_type type, beast::string_view) {
        if (type == websocket::frame_type::close)
            asio::post(m_WebSocket.get_executor(), [self = shared_from_this()] { self->ReportPeerReset(); });
    });
    m_WebSocket.set_option(
        websocket::stream_base::timeout{std::chrono::seconds(30), websocket::stream_base::none(), false});
}

void WChannel::Connect(const IPEndPoint& host)
{
    m_Header = host.ip + ":" + std::to_string(host.port);
    m_Host = host.ip.starts_with('[') ? host.ip.substr(1, host.ip.find(']') - 1) : host.ip; // [::1]
    m_Lookup = std::make_unique<HostLookup>(
        m_Service.Thread(), IPEndPoint{m_Host, host.port}, [this](const IPEndPoint& found) {
            Socket().async_connect(ToSystem<tcp>(found),
                                   [self = shared_from_this()](const ErrorCode& error) { self->Secure(error); });
        });
}

void WChannel::Secure(const ErrorCode& error)
{
    if (error || IsDisposed())
        return HandshakeDone(error);
    ErrorCode ignored;
    Socket().set_option(tcp::no_delay(true), ignored);
    m_WebSocket.next_layer().Secure(m_Host,
                                    [self = shared_from_this()](const ErrorCode& result) { self->Upgrade(result); });
}

void WChannel::Upgrade(const ErrorCode& error)
{
    if (error || IsDisposed())
        return HandshakeDone(error);
    m_WebSocket.async_handshake(
        m_Header, "/", [self = shared_from_this()](const ErrorCode& result) { self->HandshakeDone(result); });
}

void WChannel::HandshakeDone(const ErrorCode& error)
{
    if (IsDisposed())
        return;
    if (error)
        return Fail("Connect", error);
    m_IsConnected = true;
    HandleConnectDone();
    Start();
}

void WChannel::Fail(const char* where, const ErrorCode& error)
{
    const std::string text = TextOf(error);
    LogNet::Error("{0}.{1} exception {2}", *this, where, text);
    HandleError(text);
}

void WChannel::Accept(std::function<void(const ErrorCode&)> done)
{
    m_WebSocket.async_accept([self = shared_from_this(), done = std::move(done)](const ErrorCode& error) {
        self->m_IsConnected = !error;
        done(error);
    });
}

void WChannel::Recv()
{
    m_WebSocket.async_read_some(asio::buffer(m_RecvBuffer.get(), kRecvSize),
                                [self = shared_from_this()](const ErrorCode& error, size_t length) {
                                    if (!self->IsDisposed())
                                        self->OnRecv(error, length);
                                });
}

void WChannel::OnRecv(const ErrorCode& error, size_t length)
{
    if (m_IsOver)
        return;
    if (error == websocket::error::closed)
        return ReportPeerReset();
    if (error)
        return HandleError(TextOf(error));
    if (length >= kTooBig) {
        m_IsOver = true;
        const websocket::close_reason reason(websocket::close_code::too_big,
                                             "message too big: " + std::to_string(length));
        return m_WebSocket.async_close(reason, [self = shared_from_this()](const ErrorCode&) {
            self->HandleError(NetError::ToString(NetError::ERR_WebsocketMessageTooBig));
        });
    }
    if (length > 0)
        HandleRecvDone(m_RecvBuffer.get(), static_cast<int32_t>(length));
    if (!IsDisposed())
        Recv();
}

void WChannel::ReportPeerReset()
{
    if (std::exchange(m_IsOver, true))
        return;
    CloseSocket();
    HandleError(NetError::ToString(NetError::ERR_WebsocketPeerReset));
}

void WChannel::SendNext()
{
    if (!m_IsConnected || m_IsSending || m_Queue.empty())
        return;
    m_IsSending = true;
    m_WebSocket.async_write(asio::buffer(m_Queue.front()), [self = shared_from_this()](const ErrorCode& error, size_t) {
        if (self->IsDisposed() && (error || self->m_Queue.size() == 1))
            return self->CloseSocket();
        if (error) // it stays in sending: nothing more goes out
            return self->Fail("Send", error);
        self->m_Queue.pop_front();
        self->m_IsSending = false;
        self->SendNext();
    });
}

void WChannel::Dispose()
{
    if (IsDisposed())
        return;
    AChannel::Dispose();
    m_Lookup.reset();
    if (!m_IsSending || !Error().empty())
        return CloseSocket();
    // The queue goes on leaving, in the next steps of the thread, and its last message closes the socket.
    m_Linger.emplace(m_WebSocket.get_executor(), kLinger);
    m_Linger->async_wait([self = shared_from_this()](const ErrorCode&) { self->CloseSocket(); });
}

void WChannel::CloseSocket()
{
    m_Linger.reset();
    ErrorCode ignored;
    Socket().close(ignored);
}

std::shared_ptr<AChannel> WService::AddChannel(const std::string& address)
{
    const size_t mark = address.find("://");
    const std::string scheme = tessel::Lower(address.substr(0, mark));
    const bool isKnown = mark != std::string::npos && (scheme == "ws" || scheme == "wss");
    auto channel = std::make_shared<WChannel>(*this, scheme == "wss");
    m_Channels[channel->Id()] = channel;
    if (isKnown)
        channel->Connect(NetAddrHelper::SplitAddr(address.substr(mark + 3)));
    else // told like every failed connect, when the caller listens
        asio::post(Thread().Io(), [channel] { channel->HandshakeDone(asio::error::operation_not_supported); });
    return channel;
}

void WService::OnAccepted(tcp::socket socket)
{
    auto channel = std::make_shared<WChannel>(*this, std::move(socket));
    channel->Accept([this, keep = shared_from_this(), channel](const ErrorCode& error) {
        if (error)
            OnAcceptFailed(error);
        else if (!IsDisposed())
            HandleAcceptDone(channel);
    });
}

void WService::OnAcceptFailed(const ErrorCode& error)
{
    LogNet::Error("BaseUtil.WService.Accept exception {0}", TextOf(error));
}

} // namespace BaseUtil
