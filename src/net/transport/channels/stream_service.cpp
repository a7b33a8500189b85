#include "src/net/transport/channels/stream_service.h"

#include "src/net/transport/net_thread_sync.h"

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
        if (self->IsDisposed())
            return;
        if (error)
            return self->OnAcceptFailed(error);
        self->OnAccepted(std::move(socket));
        if (!self->IsDisposed())
            self->Accept();
    });
}

void AStreamService::Dispose()
{
    AService::Dispose();
    m_Acceptor.reset();
}

} // namespace BaseUtil
