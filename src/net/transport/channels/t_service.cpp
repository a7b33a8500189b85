#include "src/net/transport/channels/t_service.h"

#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <boost/asio/buffer.hpp>
#include <boost/asio/post.hpp>

namespace BaseUtil {

std::shared_ptr<AChannel> TService::AddChannel(const std::string& address)
{
    auto channel = std::make_shared<TChannel>(*this, NetAddrHelper::SplitAddr(address));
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
    : AChannel(service, ChannelWay::Connect),
      m_Service(service),
      m_RemoteEndPoint(std::move(host)),
      m_Socket(service.Thread().Io())
{
}

TChannel::TChannel(TService& service, tcp::socket socket)
    : AChannel(service, ChannelWay::Accept), m_Service(service), m_Socket(std::move(socket)), m_IsConnected(true)
{
    ErrorCode gone; // the peer may have left already; the receive loop will tell
    m_RemoteEndPoint = FromSystem(m_Socket.remote_endpoint(gone));
    m_Socket.set_option(tcp::no_delay(true), gone);
    m_Socket.non_blocking(true, gone);
}

std::string TChannel::ToString() const
{
    return AChannel::ToString() + ", remote " + m_RemoteEndPoint.ToString();
}

void TChannel::Start()
{
    if (IsDisposed() || m_IsConnecting || m_IsRecving)
        return;
    if (m_IsConnected) {
        m_IsRecving = true;
        return Recv();
    }
    m_IsConnecting = true;
    m_Lookup = std::make_unique<HostLookup>(m_Service.Thread(), m_RemoteEndPoint,
                                            [this](const IPEndPoint& found) { Connect(found); });
}

void TChannel::Connect(const IPEndPoint& remoteEndPoint)
{
    m_RemoteEndPoint = remoteEndPoint;
    m_Socket.async_connect(ToSystem<tcp>(remoteEndPoint), [self = shared_from_this()](const ErrorCode& error) {
        if (self->IsDisposed())
            return;
        self->m_IsConnecting = false;
        if (error)
            return self->HandleError(TextOf(error));
        ErrorCode ignored;
        self->m_Socket.set_option(tcp::no_delay(true), ignored); // small frames leave at once
        self->m_Socket.non_blocking(true, ignored);
        self->m_IsConnected = true;
        self->HandleConnectDone();
        self->Start();
    });
}

void TChannel::Recv()
{
    m_Socket.async_read_some(asio::buffer(m_RecvBuffer.get(), kRecvSize),
                             [self = shared_from_this()](const ErrorCode& error, size_t length) {
                                 if (self->IsDisposed())
                                     return;
                                 if (error)
                                     return self->HandleError(TextOf(error));
                                 self->HandleRecvDone(self->m_RecvBuffer.get(), static_cast<int32_t>(length));
                                 if (!self->IsDisposed())
                                     self->Recv();
                             });
}

void TChannel::Send(const uint8_t* bytes, int32_t length)
{
    if (IsDisposed())
        return;
    m_SendBuffer.Write(bytes, length);
    if (m_IsConnected && !m_IsSending)
        SendNext();
}

void TChannel::WriteSome(ErrorCode& error)
{
    const auto slice = m_SendBuffer.First();
    const size_t written = m_Socket.write_some(asio::buffer(slice.data(), slice.size()), error);
    m_SendBuffer.Drop(static_cast<int32_t>(written));
}

// No write is ever under way, so the buffer holds exactly what has not left. What is sent before the next step joins it
// there and leaves in one piece.
void TChannel::SendNext()
{
    m_IsSending = !m_SendBuffer.First().empty();
    if (!m_IsSending)
        return;
    ErrorCode error;
    WriteSome(error);
    const auto next = [self = shared_from_this()](const ErrorCode& result) {
        if (self->IsDisposed())
            return;
        if (result) // it stays in sending: nothing more goes out
            return self->HandleError(TextOf(result));
        self->SendNext();
    };
    if (error == asio::error::would_block)
        m_Socket.async_wait(tcp::socket::wait_write, next);
    else
        asio::post(m_Socket.get_executor(), [next, error] { next(error); });
}

void TChannel::Dispose()
{
    if (IsDisposed())
        return;
    AChannel::Dispose();
    m_Lookup.reset();
    ErrorCode error;
    while (m_IsConnected && !error && !m_SendBuffer.First().empty()) // as much as the socket takes without waiting
        WriteSome(error);
    m_Socket.close(error);
}

} // namespace BaseUtil
