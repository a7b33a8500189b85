/*
 * Does the bookkeeping that the transports share. A channel limits what waits to be sent, passes
 * its reports to the event handlers and falls silent once disposed, while a service keeps its
 * channels by id. Disposal may start at either: a channel takes itself off its service, and a
 * service disposes what it removes. The check of IsDisposed ends that circle.
 */
#include "src/net/transport/channels/channel.h"

#include "src/net/transport/log_net.h"

namespace BaseUtil {

std::string AChannel::ToString() const
{
    return "type " + tessel::ClassName(typeid(*this)) + ", id " + std::to_string(Id()) + ", way " +
           (m_Way == ChannelWay::Connect ? "Connect" : "Accept");
}

void AChannel::Send(const uint8_t* bytes, int32_t length)
{
    if (IsDisposed())
        return;
    if (Unsent() + length <= kMostUnsent)
        return Write(bytes, length);
    LogNet::Error("{0}.Send wait send size too large {1}", *this, Unsent());
    HandleError(NetError::ToString(TooMuchUnsent()));
}

void AChannel::Hold(bool isHeld)
{
    // Reads on only when a hold really ends; letting go twice does nothing.
    if (std::exchange(m_IsHeld, isHeld) && !isHeld && !IsDisposed())
        ReadOn();
}

void AChannel::Dispose()
{
    if (IsDisposed())
        return;
    ADisposableObject::Dispose();
    m_Service.DelChannel(Id());
}

void AChannel::HandleError(std::string error)
{
    if (IsDisposed())
        return;
    m_Error = std::move(error);
    ErrorCallback(*this);
}

void AChannel::HandleConnectDone()
{
    if (!IsDisposed())
        ConnectDoneCallback(*this);
}

void AChannel::HandleRecvDone(const uint8_t* bytes, int32_t length)
{
    if (!IsDisposed())
        RecvDoneCallback(*this, bytes, length);
}

std::shared_ptr<AChannel> AService::GetChannel(int64_t id) const
{
    auto found = m_Channels.find(id);
    return found == m_Channels.end() ? nullptr : found->second;
}

void AService::DelChannel(int64_t id)
{
    // This pointer keeps the channel alive after the erase, until its Dispose has returned.
    if (auto channel = GetChannel(id)) {
        m_Channels.erase(id);
        channel->Dispose();
    }
}

void AService::Dispose()
{
    if (IsDisposed())
        return;
    ADisposableObject::Dispose();
    // Takes the first one anew each time, since every DelChannel changes the map.
    while (!m_Channels.empty())
        DelChannel(m_Channels.begin()->first);
}

void AService::HandleAcceptDone(const std::shared_ptr<AChannel>& channel)
{
    m_Channels[channel->Id()] = channel;
    try {
        AcceptDoneCallback(channel);
    } catch (const std::exception& error) {
        LogNet::Error("{0}.OnAcceptDone exception {1}", tessel::ClassName(typeid(*this)), error.what());
    }
}

} // namespace BaseUtil
