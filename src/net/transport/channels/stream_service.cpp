/*
 * Accepts peers one after the other and brings channels to an orderly end. A disposed channel
 * sends what waits, Sent shuts the sending side, and Drop reads until the peer ends or the timer
 * closes the socket. The handlers hold a shared_ptr, which keeps their object alive until they
 * have run.
 */
#include "src/net/transport/channels/stream_service.h"

#include "src/net/transport/net_thread_sync.h"

#include <boost/asio/buffer.hpp>

namespace BaseUtil {

void AStreamService::Listen(const IPEndPoint& endPoint)
{
    const auto local = ToSystem<tcp>(endPoint);
    m_Acceptor = std::make_unique<tcp::acceptor>(m_Thread.Io());
    m_Acceptor->open(local.protocol());
    m_Acceptor->set_option(tcp::acceptor::reuse_address(true));
    m_Acceptor->bind(local);
    m_Acceptor->listen(1000);
    Accept();
}

void AStreamService::Accept()
{
    m_Acceptor->async_accept([self = shared_from_this()](const ErrorCode& error, tcp::socket socket) {
        // Resetting the acceptor in Dispose completes this handler with an error too, which is no
        // failed accept.
        if (self->IsDisposed())
            return;
        if (error)
            return self->OnAcceptFailed(error);
        self->OnAccepted(std::move(socket));
        // OnAccepted may have disposed the service, and then m_Acceptor is gone.
        if (!self->IsDisposed())
            self->Accept();
    });
}

void AStreamService::Dispose()
{
    AService::Dispose();
    m_Acceptor.reset();
}

void AStreamChannel::ReadOn()
{
    if (m_IsConnected && !std::exchange(m_IsRecving, true))
        Recv();
}

void AStreamChannel::RecvAgain()
{
    // A live channel reads on unless held; a disposed one only while it still sends, since Drop
    // takes over after that.
    m_IsRecving = IsDisposed() ? m_IsSending : !IsHeld();
    if (m_IsRecving)
        Recv();
}

void AStreamChannel::Dispose()
{
    if (IsDisposed())
        return;
    AChannel::Dispose();
    m_Lookup.reset();
    // After any other error a farewell has no point, and the socket closes at once.
    const bool mayListen = Error().empty() || Error() == NetError::ToString(NetError::ERR_PeerDisconnect);
    if (!m_IsConnected || !mayListen)
        return CloseSocket();
    m_Farewell.emplace(
        Farewell{asio::steady_timer(m_Thread.Io(), NetThreadSync::LongestFarewell), m_Thread.Farewell()});
    // The error code is ignored: CloseSocket cancels the timer by resetting m_Farewell, and the
    // second close changes nothing.
    m_Farewell->m_Timer.async_wait([self = shared_from_this()](const ErrorCode&) { self->CloseSocket(); });
    if (!m_IsSending)
        SendNext();
    if (m_IsSending)
        ReadOn(); // a peer that we do not read may not read us either
}

void AStreamChannel::Sent()
{
    if (!IsDisposed())
        return;
    ErrorCode ignored;
    Socket().shutdown(tcp::socket::shutdown_send, ignored);
    Socket().cancel(ignored); // of two reads under way only one hears of the peer's end
    Drop();
}

void AStreamChannel::Drop()
{
    Socket().async_read_some(
        asio::buffer(m_RecvBuffer.get(), kRecvSize),
        [self = shared_from_this()](const ErrorCode& error, size_t) { error ? self->CloseSocket() : self->Drop(); });
}

void AStreamChannel::CloseSocket()
{
    m_Farewell.reset();
    ErrorCode ignored;
    Socket().close(ignored);
}

} // namespace BaseUtil
