#include "src/net/transport/connections/net_connection.h"

#include "src/net/transport/log_net.h"
#include "src/net/transport/net_error.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_thread_sync.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <algorithm>

namespace BaseUtil {

void NetConnection::Init()
{
    LogNet::Trace("{0}.Init", *this);
    m_Context.NTSync.Post([self = shared_from_this()] {
        if (self->IsDisposed() || self->m_Update)
            return;
        LogNet::Trace("{0}.Activate", *self);
        self->m_Update = [self](const tick_t& curTick) { self->Update(curTick); };
        self->m_Context.NTSync.UpdateCallback.Add(self->m_Update);
    });
}

void NetConnection::Connect()
{
    m_Context.NTSync.Post([self = shared_from_this()] {
        self->m_IsWanted = true;
        self->OpenNT();
    });
}

void NetConnection::Keep()
{
    m_Context.NTSync.Post(
        [self = shared_from_this()] { self->m_IsWanted |= self->IsConnecting() || self->IsConnected(); });
}

void NetConnection::OpenNT()
{
    m_ConnectAgain = IsDisconnecting(); // asked for by a handler of the end: once it is through
    if (IsDisposed() || !IsDisconnected())
        return;
    LogNet::Trace("{0}.Connect", *this);
    m_State = ConnState::Connecting;
    m_StartConnTick = tick_t(true);
    ConnectNT();
}

void NetConnection::Disconnect(std::string reason)
{
    const uint32_t attempt = ++m_AskedAttempt;
    m_Context.NTSync.Post([self = shared_from_this(), reason = std::move(reason), attempt] {
        self->CloseNT(reason); // its events still carry the old number: the owner knows already
        self->m_Attempt = std::max(self->m_Attempt, attempt); // a handler may have disconnected once more
    });
}

void NetConnection::CloseNT(const std::string& reason)
{
    m_ConnectAgain = m_IsWanted = false; // whoever asked for it while we are ending has changed his mind
    if (IsDisconnected() || IsDisconnecting())
        return;
    const auto self = shared_from_this(); // a handler may drop the last reference
    const std::string why = reason;       // and what the reason came from
    const bool wasConnecting = IsConnecting();
    LogNet::Trace("{0}.Disconnect reason {1}", *this, why);
    m_State = ConnState::Disconnecting;
    DisconnectNT(why);

    LogNet::Trace([&] {
        return ToString() + (wasConnecting ? ".HandleConnectFailed reason " : ".HandleConnectClosed reason ") + why;
    });
    m_State = ConnState::Disconnected;
    m_StartConnTick = m_LastAliveTick = m_LastSendTick = m_LastRecvTick = tick_t();
    (wasConnecting ? ConnectFailedCallback : ConnectClosedCallback)(*this, why);
    if (std::exchange(m_ConnectAgain, false))
        OpenNT();
}

void NetConnection::Dispose()
{
    if (IsDisposed())
        return;
    ADisposableObject::Dispose();
    LogNet::Trace("{0}.Dispose", *this);
    Disconnect(ToString() + ".Dispose");
    m_Context.NTSync.Post([self = shared_from_this()] {
        self->DisposeNT();
        LogNet::Trace("{0}.Deactivate", *self);
        if (self->m_Update)
            self->m_Context.NTSync.UpdateCallback.Remove(std::exchange(self->m_Update, nullptr));
        self->ConnectDoneCallback.Clear(); // they may hold the owner
        self->ConnectFailedCallback.Clear();
        self->ConnectClosedCallback.Clear();
        self->RecvDoneCallback.Clear();
        self->AutoAliveCallback.Clear();
        self->IsFull = nullptr;
    });
}

void NetConnection::Send(std::shared_ptr<NetBuffer> data)
{
    if (!IsConnected())
        return;
    LogNet::Trace("{0}.Send data {1}", *this, *data);
    m_Context.NTSync.Post([self = shared_from_this(), data = std::move(data)] {
        if (self->IsConnected())
            self->SendNT(*data);
    });
}

void NetConnection::Send(std::shared_ptr<const INetPacket> pack)
{
    if (!IsConnected())
        return;
    LogNet::Trace("{0}.Send pack {1}", *this, *pack);
    m_Context.NTSync.Post([self = shared_from_this(), pack = std::move(pack)] {
        if (self->IsConnected() && NetPacket::Pack2Data(*pack, self->m_SendData))
            self->SendNT(self->m_SendData);
    });
}

// Each of the checks may end the connection, and then the next one finds nothing to do.
void NetConnection::Update(const tick_t& curTick)
{
    const auto limits = m_Context.CfgInfo();
    const auto waited = [&](const tick_t& since, int32_t limit) {
        return int64_t(TimeHelper::Elapsed(curTick, since)) >= limit;
    };
    const bool isBehind = m_Context.NTSync.IsBehind(curTick); // a word to a dead peer would lose what waits
    if (IsConnecting() && m_Context.NTSync.IsLate())          // our own sleep is no fault of the peer
        m_StartConnTick = curTick;
    if (IsConnecting() && waited(m_StartConnTick, limits->max_wait_tick4_connect)) {
        CloseNT(ToString() + "." + NetError::ToString(NetError::ERR_ConnectTimeout));
        m_Context.Stat.ConnectionTimeout();
    }
    if (IsConnected() && IsHeld())
        m_LastRecvTick = curTick;
    if (IsConnected() && !isBehind && waited(m_LastRecvTick, limits->max_wait_tick4_recv)) {
        CloseNT(ToString() + "." + NetError::ToString(NetError::ERR_RecvTimeout));
        m_Context.Stat.RecvTimeout();
    }
    // Counted from the last time, not from the last send: traffic in between delays nothing.
    if (IsConnected() && !isBehind && waited(m_LastAliveTick, limits->max_wait_tick4_send)) {
        LogNet::Trace("{0}.CheckAlive last alive elapsed tick {1}", *this,
                      TimeHelper::Elapsed(curTick, m_LastAliveTick));
        m_LastAliveTick = tick_t(true);
        AutoAliveCallback();
    }
    UpdateNT();
}

void NetConnection::HandleConnectDone()
{
    LogNet::Assert(IsConnecting());
    LogNet::Trace("{0}.HandleConnectDone", *this);
    m_State = ConnState::Connected;
    m_LastAliveTick = m_LastSendTick = m_StartConnTick; // the first sign of life is due this long after the begin
    m_LastRecvTick = tick_t(true);
    m_StartConnTick = tick_t();
    ConnectDoneCallback(*this);
}

void NetConnection::HandleRecvDone(NetBuffer& data)
{
    LogNet::Assert(IsConnected());
    LogNet::Trace("{0}.HandleRecvDone data {1}", *this, data);
    RecvDoneCallback(*this, data);
}

void NetConnection::Output(int32_t length)
{
    LogNet::Trace("{0}.Output length {1}", *this, length);
    if (IsConnected()) // the send itself may have failed and ended it
        m_LastSendTick = tick_t(true);
}

void NetConnection::Input(int32_t length)
{
    LogNet::Assert(IsConnected());
    LogNet::Trace("{0}.Input length {1}", *this, length);
    const tick_t arrival = m_Context.NTSync.ArrivalTick();
    if (TimeHelper::Elapsed(arrival, m_LastRecvTick) > 0) // the connection may have come up since
        m_LastRecvTick = arrival;
}

} // namespace BaseUtil
