/*
 * Moves a caller's messages between its users and one connection, with the message numbers touched
 * on the network thread alone. Public calls go through Post; Send ends in SendEventNT, which
 * numbers a reliable message and keeps it. Data from the connection runs through OnRecvDone to
 * RecvEventNT, which holds a packet against m_Ack and m_Seq, lets AutoAckNT drop or repeat kept
 * messages, and then answers a sign of life or queues the message. The main thread fetches that
 * queue with TakeReceived, under the lock that also covers the round-trip samples.
 */
#include "src/net/message/net_caller_nt.h"

#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_thread_sync.h"
#include "src/net/transport/network_cfg_info_dc.h"

namespace BaseUtil {

namespace {
constexpr uint32_t kMaxAvgDelayRange = 10000; // milliseconds that the mean round trip covers
constexpr size_t kMostDelays = 32;            // an older one would weigh less than a float can tell
constexpr int64_t kMostWaiting = 1 << 20;     // bytes: many frames hand out no more
constexpr int64_t kMessageSize = 200;         // of a message without its text, about
} // namespace

// Holds a shared pointer to the caller until the action has run, so the actions themselves get by
// with a bare this. m_Disposed is read when the action runs, not when it is posted: work queued
// ahead of Dispose still happens.
void NetCallerNT::Post(std::function<void()> action)
{
    m_Context.NTSync.Post([self = shared_from_this(), action = std::move(action)] {
        if (!self->m_Disposed)
            action();
    });
}

void NetCallerNT::Install(std::shared_ptr<NetConnection> conn, AskConnect askConnect)
{
    if (conn) {
        conn->RecvDoneCallback.Add([self = shared_from_this()](NetConnection& from, NetBuffer& data) {
            if (!self->m_Disposed && &from == self->m_Conn.get())
                self->OnRecvDone(data);
        });
        conn->IsFull = [self = shared_from_this()] { return self->m_Waiting > kMostWaiting; };
    }
    // Also for a disposed caller: it lets its connection go.
    m_Context.NTSync.Post([self = shared_from_this(), conn = std::move(conn), ask = std::move(askConnect)] {
        self->m_Conn = conn;
        self->m_AskConnect = ask;
    });
}

void NetCallerNT::Send(std::shared_ptr<SendPacket> pack)
{
    Post([this, pack = std::move(pack)] {
        if (m_Conn)
            m_Conn->Keep(); // its answer may come later than the last pipe goes
        SendEventNT(pack);
    });
}

void NetCallerNT::Reset(uint32_t resets)
{
    Post([this, resets] {
        // What already lies in m_RecvPacks stays, but it bears the old m_Resets, so its reader can
        // tell it from messages of the new numbering.
        m_SendPacks.clear();
        m_Ack = m_Seq = m_FirstSerial = m_ForeignSeq = 0;
        m_Resets = resets;
    });
}

void NetCallerNT::Dispose()
{
    Post([this] { m_Disposed = true; });
}

void NetCallerNT::GainAuth()
{
    if (!m_HasAuth.exchange(true))
        Post([this] { ResendEventNT(); });
}

// Serves first sends and repeats alike: a packet that has a number keeps it and is not queued
// twice. A reliable message is queued even with no link up, and leaves when ResendEventNT runs; an
// unreliable one is then lost.
void NetCallerNT::SendEventNT(const std::shared_ptr<SendPacket>& pack)
{
    pack->ack = m_Ack;
    if (pack->serial != 0 && (m_FirstSerial == 0 || pack->serial < m_FirstSerial))
        m_FirstSerial = pack->serial;
    if (pack->seq == 0 && pack->msg->Reliable()) {
        pack->seq = ++m_Seq;
        m_SendPacks.push_back(pack);
    }
    if (m_Conn && m_Conn->IsConnected()) {
        LogNet::Debug("{0}.SendEventNT pack {1}", m_Name, *pack);
        m_LastSendTick = tick_t(true);
        pack->SendOnce();
        m_Conn->Send(pack);
    } else if (!m_Conn) {
        LogNet::Error("{0}.Connect not has connection", m_Name);
    } else if (const auto state = m_State.load(); state != NetConnection::ConnState::Connected) {
        LogNet::Trace("{0}.SendEventNT auto connect by pack {1}", m_Name, *pack);
        if (state != NetConnection::ConnState::Connecting)
            m_AskConnect(m_Resets);
    }
}

void NetCallerNT::ResendEventNT()
{
    if (!m_HasAuth)
        return;
    for (size_t i = 0; i < m_SendPacks.size(); ++i)
        SendEventNT(std::shared_ptr(m_SendPacks[i]));
}

void NetCallerNT::OnRecvDone(NetBuffer& data)
{
    LogNet::Trace("{0}.OnRecvDone conn {1}, data {2}", m_Name, *m_Conn, data);
    EventPacket pack(m_Maker);
    const bool isRead = NetPacket::Data2Pack(data, pack);
    // A reliable message of a class that we do not know counts as received: it will never be known, and all that the
    // peer sends after it would wait for it.
    const bool isUnknown = !pack.msg && pack.seq != 0;
    if (isRead || isUnknown)
        RecvEventNT(pack, data.length());
}

bool NetCallerNT::IsForeign(const EventPacket& pack) const
{
    // With m_FirstSerial 7, a reply to serial 5 is foreign and one to serial 8 is not; while we
    // have made no call, any serial is.
    return pack.serial != 0 && (m_FirstSerial == 0 || pack.serial < m_FirstSerial) && !m_IsServer &&
           dynamic_cast<const NetConnectionPipe*>(m_Conn.get());
}

void NetCallerNT::RecvEventNT(const EventPacket& pack, int32_t size)
{
    const uint32_t ack = pack.ack, seq = pack.seq;
    auto invalid = [&](std::string_view why) {
        return tessel::Format("{0}.RecvEventNT pack {1}, invalid({2}), ack {3}, seq {4}", m_Name, pack.ToString(), why,
                              m_Ack, m_Seq);
    };
    // Comes before the other checks, since the ack in a foreign reply must not drop any of our
    // kept messages.
    if (IsForeign(pack)) {
        // With m_Ack 4, foreign replies 5 and 6 bring m_ForeignSeq to 6. Then 5 and 7 are both
        // accepted below as our own messages, while 6 or 8 counts as lost.
        if (seq == std::max(m_Ack, m_ForeignSeq) + 1)
            m_ForeignSeq = seq;
        return LogNet::Warning([&] { return invalid("foreign"); });
    }
    if (ack > m_Seq) { // a number never given
        LogNet::Error([&] { return invalid("range"); });
        return m_Context.Stat.Range();
    }
    // The server began anew, we did not. A server takes it: the client may have sent a lot before it got anything.
    if (ack == 0 && m_Seq != 0 && seq != 0 && !m_IsServer) {
        LogNet::Error([&] { return invalid("conflict"); });
        return m_Context.Stat.Conflict();
    }
    if (seq != 0 && seq > m_Ack + 1 && seq != m_ForeignSeq + 1) {
        LogNet::Warning([&] { return invalid("lost"); });
        m_Context.Stat.Lost(seq - m_Ack - 1);
        return Alive(); // tells the peer what we have
    }
    if (seq != 0 && seq <= m_Ack) {
        LogNet::Warning([&] { return invalid("repeat"); });
        m_Context.Stat.Repeat(m_Ack - seq + 1);
        return AutoAckNT(pack);
    }
    if (seq != 0) {
        m_Ack = seq;
        m_ForeignSeq = 0;
    }
    AutoAckNT(pack);
    LogNet::Debug("{0}.RecvEventNT pack {1}", m_Name, pack);
    // Foreign, refused and repeated packets have returned by now and do not move this tick.
    m_LastRecvTick = tick_t(true);
    if (!pack.msg)
        return;
    if (auto* answer = dynamic_cast<const CEventPushAck_*>(pack.msg.get()))
        return HandleAckNT(*answer);
    if (auto* alive = dynamic_cast<const CEventPushAlive_*>(pack.msg.get()))
        return HandleAliveNT(*alive);
    // Counted before the message can be taken, so that HandedOut never subtracts first; the same
    // sum goes into m_Size, which brings m_Waiting back to exactly 0.
    m_Waiting += size + kMessageSize;
    std::lock_guard lock(m_Lock);
    m_RecvPacks.push_back({pack.msg, pack.serial, m_Resets, size + kMessageSize});
}

void NetCallerNT::AutoAckNT(const EventPacket& pack)
{
    if (pack.ack > m_Seq || pack.ack == 0)
        return;
    LogNet::Trace("{0}.AutoAckNT pack {1}", m_Name, pack);
    bool isNews = false;
    // An acknowledgement covers all numbers up to it: 3 removes 1, 2 and 3. This relies on the
    // queue being in order of seq, as SendEventNT fills it.
    for (; !m_SendPacks.empty() && m_SendPacks.front()->seq <= pack.ack; isNews = true)
        m_SendPacks.pop_front();
    if (isNews || m_SendPacks.empty())
        return;
    const int64_t delay = m_Context.CfgInfo()->resend_delay_cd;
    for (size_t i = 0; i < m_SendPacks.size(); ++i) {
        const auto waiting = m_SendPacks[i];
        const uint32_t elapsed = TimeHelper::Elapsed(waiting->LastSendTick.load());
        // Stops at the first message that is too young, without looking at those behind it. One
        // that has waited exactly the delay does go out.
        if (elapsed < delay)
            return;
        m_Context.Stat.ReSend(elapsed);
        SendEventNT(waiting);
    }
}

void NetCallerNT::Alive()
{
    if (m_Disposed || !m_HasAuth)
        return;
    LogNet::Trace("{0}.Alive", m_Name);
    Post([this] { AliveNT(); });
}

void NetCallerNT::AliveNT()
{
    if (!m_HasAuth)
        return;
    LogNet::Trace("{0}.AliveNT", m_Name);
    m_AliveMsg->tick = TimeHelper::RunTicks();
    SendEventNT(std::make_shared<SendPacket>(m_AliveMsg));
}

void NetCallerNT::HandleAliveNT(const CEventPushAlive_& alive)
{
    if (!m_HasAuth)
        return;
    LogNet::Trace("{0}.HandleAliveNT", m_Name);
    m_AckMsg->tick = alive.tick;
    SendEventNT(std::make_shared<SendPacket>(m_AckMsg));
}

void NetCallerNT::HandleAckNT(const CEventPushAck_& answer)
{
    LogNet::Trace("{0}.HandleAckNT", m_Name);
    const uint32_t now = TimeHelper::RunTicks(), elapsed = TimeHelper::Elapsed(now, answer.tick);
    {
        // The lock must be gone before the log line below, whose GetAvgDelay takes the same mutex,
        // which is not recursive.
        std::lock_guard lock(m_Lock);
        m_AliveDelays.push_back({now - elapsed, elapsed}); // not the answer's tick: a faulty one would never grow old
        if (m_AliveDelays.size() > kMostDelays)
            m_AliveDelays.pop_front();
    }
    m_Context.Stat.AliveAck(elapsed);
    LogNet::Debug(
        [&] { return tessel::Format("{0}.HandleAckNT cur delay {1}, avg delay {2}", m_Name, elapsed, GetAvgDelay()); });
}

float NetCallerNT::GetAvgDelay() const
{
    // Each sample weighs half as much as the next newer one.
    const uint32_t now = TimeHelper::RunTicks();
    float sum = 0, weights = 0, weight = 1;
    std::lock_guard lock(m_Lock);
    for (auto delay = m_AliveDelays.rbegin(); delay != m_AliveDelays.rend(); ++delay) {
        // Skipping leaves the weight as it is, so the newest sample that still counts weighs 1. An
        // age of exactly 10000 is already too old.
        if (now - delay->start >= kMaxAvgDelayRange)
            continue;
        sum += weight * static_cast<float>(delay->elapsed);
        weights += std::exchange(weight, weight / 2);
    }
    return weights > 0 ? sum / weights : 0;
}

void NetCallerNT::TakeReceived(std::deque<Received>& to)
{
    std::lock_guard lock(m_Lock);
    // Swapping is quick and leaves m_RecvPacks empty; otherwise the new ones go behind what the
    // reader still has, which keeps the order of arrival. m_Waiting stays as it is until
    // HandedOut.
    if (to.empty())
        return to.swap(m_RecvPacks);
    std::ranges::move(m_RecvPacks, std::back_inserter(to));
    m_RecvPacks.clear();
}

} // namespace BaseUtil
