/*
 * Carries channel traffic as WebSocket messages over a plain or an encrypted stream. A connect
 * goes through lookup, TCP connect, Secure and Upgrade, each begun by the result of the one
 * before, and ends in HandshakeDone, good or bad. An accepted socket has to finish its upgrade
 * before the service announces the channel. Sends queue up and leave one message at a time, while
 * receives are passed on as they come and refused when a single one is too big. A close begun here
 * and one begun by the peer share a flag, so that only one of them is reported.
 */
#include "src/net/transport/channels/w_service.h"

#include "engine/data/text.h"
#include "src/net/transport/channels/either_stream.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <deque>

#include <boost/beast/websocket.hpp>

namespace BaseUtil {

namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;

class WChannel : public AStreamChannel {
public:
    WChannel(WService& service, bool encrypted)
        : AStreamChannel(service, ChannelWay::Connect), m_WebSocket(tcp::socket(service.Thread().Io()), encrypted)
    {
        Prepare();
    }
    WChannel(WService& service, tcp::socket socket)
        : AStreamChannel(service, ChannelWay::Accept), m_WebSocket(std::move(socket), false)
    {
        ErrorCode gone;
        Socket().set_option(tcp::no_delay(true), gone);
        Prepare();
    }

    void Connect(const IPEndPoint& host); // its `ip` may be a name
    void Accept(std::function<void(const ErrorCode&)> done) { m_WebSocket.async_accept(std::move(done)); }
    void HandshakeDone(const ErrorCode& error); // the end of a connect, good or bad
    void Start() override;

protected:
    void Write(const uint8_t* bytes, int32_t length) override;
    int64_t Unsent() const override { return m_Unsent; }
    tcp::socket& Socket() override { return m_WebSocket.next_layer().Socket(); }
    void Recv() override;
    void SendNext() override;
    void ReadOn() override;

private:
    // 65,535 bytes pass and 65,536 end the connection, unless this side is behind with reading.
    static constexpr size_t kTooBig = 65536; // bytes of one receive; a message may come in any number of them

    void Prepare();
    void Secure(const ErrorCode& error); // the steps of a connect, each with the last one's result
    void Upgrade(const ErrorCode& error);
    void Fail(const char* where, const ErrorCode& error);
    void OnRecv(const ErrorCode& error, size_t length);
    void OnSent(const ErrorCode& error);
    void ReportPeerReset();

    websocket::stream<EitherStream, false> m_WebSocket; // compresses nothing
    std::string m_Host, m_Header;                       // what the certificate must name; what the request does
    std::deque<std::vector<uint8_t>> m_Queue;           // messages to send; the first is on its way while sending
    int64_t m_Unsent = 0;                               // bytes in it
    // Set when either side's close has been dealt with. Later receives are then dropped, and no
    // peer reset is reported any more.
    bool m_IsOver = false;
    bool m_IsBehind = false; // with reading, because it was held or the whole process stood still
};

void WChannel::Prepare()
{
    m_WebSocket.binary(true);
    m_WebSocket.read_message_max(0); // receives are measured here, so that the peer is told why
    // The library would tell of a close message only when the peer has ended the connection too.
    m_WebSocket.control_callback([this](websocket::frame_type type, beast::string_view) {
        // The stream keeps this callback and the channel owns the stream, so it holds a bare
        // pointer: a shared one would keep the channel alive for ever. The report is posted, so as
        // not to close the socket from inside the stream's own read.
        if (type == websocket::frame_type::close)
            asio::post(m_WebSocket.get_executor(), [this, self = shared_from_this()] { ReportPeerReset(); });
    });
    // Thirty seconds limit the handshakes and the closing. An idle connection has no limit, and no
    // pings are sent.
    m_WebSocket.set_option(
        websocket::stream_base::timeout{std::chrono::seconds(30), websocket::stream_base::none(), false});
}

void WChannel::Connect(const IPEndPoint& host)
{
    m_Header = host.ip + ":" + std::to_string(host.port);
    // The lookup and the certificate need the bare address: in "[::1]" the closing bracket is at
    // 4, so 3 characters are taken from position 1, "::1". The request header keeps the brackets
    // and the port.
    m_Host = host.ip.starts_with('[') ? host.ip.substr(1, host.ip.find(']') - 1) : host.ip; // [::1]
    m_Lookup = std::make_unique<HostLookup>(m_Thread, IPEndPoint{m_Host, host.port}, [this](const IPEndPoint& found) {
        Socket().async_connect(ToSystem<tcp>(found), [this, found, self = shared_from_this()](const ErrorCode& error) {
            Secure(ConnectError(error, found));
        });
    });
}

void WChannel::Secure(const ErrorCode& error)
{
    // A disposed channel may get here without an error. HandshakeDone looks at the disposal first,
    // so this does not pass for a finished connect.
    if (error || IsDisposed())
        return HandshakeDone(error);
    ErrorCode ignored;
    Socket().set_option(tcp::no_delay(true), ignored);
    m_WebSocket.next_layer().Secure(m_Host,
                                    [this, self = shared_from_this()](const ErrorCode& result) { Upgrade(result); });
}

void WChannel::Upgrade(const ErrorCode& error)
{
    if (error || IsDisposed())
        return HandshakeDone(error);
    m_WebSocket.async_handshake(m_Header, "/",
                                [this, self = shared_from_this()](const ErrorCode& result) { HandshakeDone(result); });
}

void WChannel::HandshakeDone(const ErrorCode& error)
{
    if (IsDisposed())
        return;
    if (error)
        return Fail("Connect", error);
    // Start turns back while this is false, so it has to be set first. Start then also sends what
    // was queued during the connect.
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

void WChannel::Start()
{
    // Before the connect is done there is nothing to begin: AddChannel has already dialled, and
    // HandshakeDone calls Start again.
    if (IsDisposed() || !m_IsConnected)
        return;
    // Goes past the override on purpose: that one would mark a fresh connection as behind, and its
    // first receives would escape the size limit.
    AStreamChannel::ReadOn();
    if (!m_IsSending)
        SendNext();
}

void WChannel::ReadOn()
{
    // Set before the base goes on, because Recv chooses the size of its receive by it.
    m_IsBehind = true;
    AStreamChannel::ReadOn();
}

void WChannel::Recv()
{
    // What has piled up while we read nothing comes at once, and is no fault of the peer.
    const size_t most = m_IsBehind ? kTooBig - 1 : kRecvSize;
    // While behind, one byte less than kTooBig is asked for, so no such receive can reach the
    // limit in OnRecv; the rest comes with the following ones.
    m_WebSocket.async_read_some(
        asio::buffer(m_RecvBuffer.get(), most),
        [this, self = shared_from_this()](const ErrorCode& error, size_t length) { OnRecv(error, length); });
}

void WChannel::OnRecv(const ErrorCode& error, size_t length)
{
    if (m_IsOver)
        return;
    // The control callback may report the same close. Whichever comes first sets m_IsOver, and the
    // other finds it set.
    if (error == websocket::error::closed)
        return ReportPeerReset();
    if (error)
        return HandleError(TextOf(error));
    m_IsBehind |= m_Thread.HasPiledUp();
    if (length >= kTooBig && !m_IsBehind && !IsDisposed()) {
        // Set before the close begins, so that the peer's answer to it is not reported as a reset.
        // The error follows when the close has ended, whether it went well or not.
        m_IsOver = true;
        const websocket::close_reason reason(websocket::close_code::too_big,
                                             "message too big: " + std::to_string(length));
        return m_WebSocket.async_close(reason, [this, self = shared_from_this()](const ErrorCode&) {
            HandleError(NetError::ToString(NetError::ERR_WebsocketMessageTooBig));
        });
    }
    if (length > 0)
        HandleRecvDone(m_RecvBuffer.get(), static_cast<int32_t>(length));
    ErrorCode ignored;
    // Being behind lasts until the socket is found empty; from then on the limit holds again. If
    // the socket cannot be asked, it counts as empty.
    m_IsBehind = m_IsBehind && Socket().available(ignored) > 0;
    RecvAgain();
}

void WChannel::ReportPeerReset()
{
    if (IsDisposed() || std::exchange(m_IsOver, true))
        return;
    CloseSocket();
    HandleError(NetError::ToString(NetError::ERR_WebsocketPeerReset));
}

void WChannel::Write(const uint8_t* bytes, int32_t length)
{
    m_Queue.emplace_back(bytes, bytes + length);
    m_Unsent += length;
    if (m_IsConnected && !m_IsSending)
        SendNext();
}

void WChannel::SendNext()
{
    m_IsSending = !m_Queue.empty();
    if (!m_IsSending)
        return Sent();
    // The library reads the message in place, so it stays at the front until OnSent. Writes may
    // append meanwhile, since a deque does not move its elements then. The stream allows one write
    // at a time, which m_IsSending ensures.
    m_WebSocket.async_write(asio::buffer(m_Queue.front()),
                            [this, self = shared_from_this()](const ErrorCode& error, size_t) { OnSent(error); });
}

void WChannel::OnSent(const ErrorCode& error)
{
    if (error) // it stays in sending: nothing more goes out
        return IsDisposed() ? CloseSocket() : Fail("Send", error);
    // A message counts as unsent in full until its whole write has ended.
    m_Unsent -= static_cast<int64_t>(m_Queue.front().size());
    m_Queue.pop_front();
    SendNext();
}

std::shared_ptr<AChannel> WService::AddChannel(const std::string& address)
{
    const size_t mark = address.find("://");
    // Without "://" the whole address lands in `scheme`. That is why isKnown asks for the mark as
    // well: the bare word "wss" is no address.
    const std::string scheme = tessel::Lower(address.substr(0, mark));
    const bool isKnown = mark != std::string::npos && (scheme == "ws" || scheme == "wss");
    auto channel = std::make_shared<WChannel>(*this, scheme == "wss");
    m_Channels[channel->Id()] = channel;
    if (isKnown) {
        channel->Connect(NetAddrHelper::SplitAddr(address.substr(mark + 3)));
    } else { // told like every failed connect, when the caller listens
        LogNet::Error("The address \"{0}\" is none of a WebSocket: its host begins with ws:// or wss://", address);
        asio::post(Thread().Io(), [channel] { channel->HandshakeDone(asio::error::operation_not_supported); });
    }
    return channel;
}

void WService::OnAccepted(tcp::socket socket)
{
    auto channel = std::make_shared<WChannel>(*this, std::move(socket));
    // The handler keeps the service and the channel alive through the upgrade. If the service was
    // disposed meanwhile, the channel is not announced.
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
