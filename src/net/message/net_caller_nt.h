// The half of a caller that lives on the network thread: numbers reliable messages, keeps them until the peer has
// acknowledged them, sends them again, and puts what it receives in order for the main thread.
//
// There is no timer for sending again. A peer that acknowledges nothing new is missing something: then every message
// that waits longer than the resend delay goes out again. One that has never acknowledged anything is left alone until
// it knows us (GainAuth): it may have begun anew, and would take our numbers for wrong.
#pragma once
#include "src/net/message/built_in_messages.h"
#include "src/net/message/event_packet.h"
#include "src/net/transport/connections/net_connection.h"

#include <deque>
#include <mutex>

namespace BaseUtil {

class NetCallerNT : public std::enable_shared_from_this<NetCallerNT> {
public:
    struct Received {
        std::shared_ptr<NetMessage> m_Msg;
        uint32_t m_Serial;
        uint32_t m_Resets; // how often the calls had been reset when it came
        int64_t m_Size;    // bytes that it takes, about
    };

    using AskConnect = std::function<void(uint32_t resets)>; // how often the calls had been reset by then

    // A server speaks through one of these, too. It says how to make the messages that clients send.
    NetCallerNT(const NetContext& context, std::string name, EventPacket::Maker serverMaker = nullptr)
        : m_Context(context),
          m_Name(std::move(name)),
          m_IsServer(serverMaker),
          m_Maker(serverMaker ? std::move(serverMaker) : NetMessageFactory::CreateMessage)
    {
    }

    // Any thread. Work is posted to the network thread, or done at once when that is the caller.
    // Before the connection's Init; or none. `askConnect` is called when something is to be sent and nobody connects.
    void Install(std::shared_ptr<NetConnection> conn, AskConnect askConnect);
    void Send(std::shared_ptr<SendPacket> pack);
    void Reset(uint32_t resets); // numbers begin anew, and nothing waits for an acknowledgement
    void Dispose();              // what was sent before still leaves; all that comes later does nothing
    void Alive();
    bool HasAuth() const { return m_HasAuth; }
    void GainAuth(); // sends again what is not acknowledged
    void LostAuth() { m_HasAuth = false; }
    float GetAvgDelay() const;
    tick_t LastSendTick() const { return m_LastSendTick; }
    tick_t LastRecvTick() const { return m_LastRecvTick; }

    // Main thread. What it takes waits until it is handed out, and while too much waits the peer is read no further.
    void TakeReceived(std::deque<Received>& to);
    void HandedOut(const Received& received) { m_Waiting -= received.m_Size; }
    bool IsWaiting() const { return m_Waiting > 0; }

    // What the main thread knows of the connection: it hears of an end later than we do. While it takes the connection
    // for good, a message asks for no new one: its owner has yet to hear of the end, and decides.
    std::atomic<NetConnection::ConnState> m_State = NetConnection::ConnState::Disconnected;

private:
    struct AliveDelay {
        uint32_t start, elapsed; // run tick and milliseconds
    };

    void Post(std::function<void()> action);
    void SendEventNT(const std::shared_ptr<SendPacket>& pack);
    void ResendEventNT();
    void OnRecvDone(NetBuffer& data);
    void RecvEventNT(const EventPacket& pack, int32_t size);
    bool IsForeign(const EventPacket& pack) const; // it answers a caller before us, who had the same pipe
    void AutoAckNT(const EventPacket& pack);
    void AliveNT();
    void HandleAliveNT(const CEventPushAlive_& alive);
    void HandleAckNT(const CEventPushAck_& answer);

    const NetContext& m_Context;
    const std::string m_Name; // for log lines
    const bool m_IsServer;
    const EventPacket::Maker m_Maker;
    std::atomic<bool> m_Disposed = false, m_HasAuth = false;
    std::atomic<tick_t> m_LastSendTick, m_LastRecvTick;
    std::atomic<int64_t> m_Waiting = 0; // bytes received and not handed out

    // Network thread only.
    std::shared_ptr<NetConnection> m_Conn;
    AskConnect m_AskConnect;
    uint32_t m_Ack = 0, m_Seq = 0; // the last reliable number received in order, and the last one given
    uint32_t m_FirstSerial = 0;    // the lowest of our calls, which is not always sent first; 0: there was none
    // The last number after m_Ack that came with a foreign reply. Either the server has counted that for us, or we are
    // still to get our own message of the same number.
    uint32_t m_ForeignSeq = 0;
    uint32_t m_Resets = 0;
    std::deque<std::shared_ptr<SendPacket>> m_SendPacks; // given a number, not acknowledged
    const std::shared_ptr<CEventPushAlive_> m_AliveMsg = std::make_shared<CEventPushAlive_>();
    const std::shared_ptr<CEventPushAck_> m_AckMsg = std::make_shared<CEventPushAck_>();

    mutable std::mutex m_Lock; // guards the rest
    std::deque<Received> m_RecvPacks;
    std::deque<AliveDelay> m_AliveDelays; // the latest, oldest first
};

} // namespace BaseUtil
