/*
 * Carries channel traffic over TCP. A dialled channel looks up its host, connects and then reads;
 * an accepted one wraps a socket that already has a peer. Outgoing bytes gather in one buffer,
 * from which SendNext and OnSent call each other in turn until it is empty, while Recv and OnRecv
 * pass on what arrives. The handlers given to the socket hold a shared pointer to the channel, so
 * it outlives them.
 */
#include "src/net/transport/channels/t_service.h"

#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <boost/asio/buffer.hpp>
#include <boost/asio/post.hpp>

namespace BaseUtil {

std::shared_ptr<AChannel> TService::AddChannel(const std::string& address)
{
    auto channel = std::make_shared<TChannel>(*this, NetAddrHelper::SplitAddr(address));
    // Listed before it has a connection: the network is first touched in Start.
    m_Channels[channel->Id()] = channel;
    return channel;
}

void TService::OnAccepted(tcp::socket socket)
{
    HandleAcceptDone(std::make_shared<TChannel>(*this, std::move(socket)));
}

void TService::OnAcceptFailed(const ErrorCode& error)
{
    LogNet::Error("BaseUtil.TService.OnAcceptDone error {0}", TextOf(error));
}

TChannel::TChannel(TService& service, IPEndPoint host)
    : AStreamChannel(service, ChannelWay::Connect), m_RemoteEndPoint(std::move(host)), m_Socket(service.Thread().Io())
{
}

TChannel::TChannel(TService& service, tcp::socket socket)
    : AStreamChannel(service, ChannelWay::Accept), m_Socket(std::move(socket))
{
    ErrorCode gone; // the peer may have left already; the receive loop will tell
    // The overloads that take an error code do not throw, so a socket whose peer has gone still
    // makes a channel.
    m_RemoteEndPoint = FromSystem(m_Socket.remote_endpoint(gone));
    m_Socket.set_option(tcp::no_delay(true), gone);
    // SendNext writes directly on the thread that calls it. In blocking mode a full socket would
    // stall that thread instead of answering would_block.
    m_Socket.non_blocking(true, gone);
}

std::string TChannel::ToString() const
{
    return AChannel::ToString() + ", remote " + m_RemoteEndPoint.ToString();
}

void TChannel::Start()
{
    // A Start during the lookup or the connect ends here, so one socket is never dialled twice.
    if (IsDisposed() || m_IsConnecting)
        return;
    if (m_IsConnected)
        return ReadOn();
    m_IsConnecting = true;
    m_Lookup =
        std::make_unique<HostLookup>(m_Thread, m_RemoteEndPoint, [this](const IPEndPoint& found) { Connect(found); });
}

void TChannel::Connect(const IPEndPoint& remoteEndPoint)
{
    m_RemoteEndPoint = remoteEndPoint;
    m_Socket.async_connect(ToSystem<tcp>(remoteEndPoint), [this, self = shared_from_this()](const ErrorCode& error) {
        // Asked before the error, so that a channel disposed during the connect reports neither
        // success nor failure.
        if (IsDisposed())
            return;
        m_IsConnecting = false;
        if (error)
            return HandleError(TextOf(ConnectError(error, m_RemoteEndPoint)));
        ErrorCode ignored;
        m_Socket.set_option(tcp::no_delay(true), ignored); // small frames leave at once
        m_Socket.non_blocking(true, ignored);
        // Set before HandleConnectDone, so that a Write made from within it starts sending, and
        // before Start, which would otherwise dial again.
        m_IsConnected = true;
        HandleConnectDone();
        Start();
    });
}

void TChannel::Recv()
{
    m_Socket.async_read_some(asio::buffer(m_RecvBuffer.get(), kRecvSize),
                             [this, self = shared_from_this()](const ErrorCode& error, size_t length) {
                                 OnRecv(error, static_cast<int32_t>(length));
                             });
}

void TChannel::OnRecv(const ErrorCode& error, int32_t length)
{
    // The peer's orderly end comes as an error too, end of file.
    if (error)
        return HandleError(TextOf(error));
    // The next read begins only after this returns, because it fills the same buffer.
    HandleRecvDone(m_RecvBuffer.get(), length);
    RecvAgain();
}

void TChannel::Write(const uint8_t* bytes, int32_t length)
{
    m_SendBuffer.Write(bytes, length);
    if (m_IsConnected && !m_IsSending)
        SendNext();
}

// No write is ever under way, so the buffer holds exactly what has not left. What is sent before the next step joins it
// there and leaves in one piece.
void TChannel::SendNext()
{
    // One step sends one slice, and the rest waits for the next step. An empty slice ends the run,
    // and the next Write begins a new one.
    const auto slice = m_SendBuffer.First();
    m_IsSending = !slice.empty();
    if (!m_IsSending)
        return Sent();
    ErrorCode error;
    const size_t written = m_Socket.write_some(asio::buffer(slice.data(), slice.size()), error);
    // The socket may take less than it was offered: of 1000 bytes it takes 600, and the other 400
    // lead the next step. On would_block nothing was taken and nothing is dropped.
    m_SendBuffer.Drop(static_cast<int32_t>(written));
    const auto next = [this, self = shared_from_this()](const ErrorCode& result) { OnSent(result); };
    // A full socket is waited for. Any other result, good or bad, is posted, so that OnSent never
    // runs inside the caller's Write and long runs do not nest.
    if (error == asio::error::would_block)
        m_Socket.async_wait(tcp::socket::wait_write, next);
    else
        asio::post(m_Socket.get_executor(), [next, error] { next(error); });
}

void TChannel::OnSent(const ErrorCode& error)
{
    // A disposed channel goes on sending what it still holds. Disposal matters only once a write
    // fails: then the socket is closed and no error is reported.
    if (!error)
        SendNext();
    else if (IsDisposed())
        CloseSocket();
    else // it stays in sending: nothing more goes out
        HandleError(TextOf(error));
}

} // namespace BaseUtil
