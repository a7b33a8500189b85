/*
 * Answers game clients over the ordinary message layer by putting a NetCallerNT on top of every
 * link that GameServer reports. A payload goes through OnPayload to the session of its peer and
 * service, whose connection unpacks it; Handle then takes the finished messages, asks the function
 * registered for their class id and sends the reply. Sessions belong to the server's thread, so
 * Push posts its work there. Answers are best registered before the server starts, as m_Kinds has
 * no lock.
 */
#include "tools/publisher/message_server.h"

#include "src/net/transport/network_cfg_info_dc.h"

using namespace BaseUtil;

// Makes a GamePeer look like a client's connection. The link already exists, so connecting is
// reported as done at once, and data for a peer that has gone is dropped.
class MessageServer::Connection : public NetConnection {
public:
    Connection(const NetContext& context, std::weak_ptr<GamePeer> peer, NetToken service)
        : NetConnection(context, "server"), m_Peer(std::move(peer)), m_Service(std::move(service))
    {
    }
    using NetConnection::HandleRecvDone;
    bool IsFor(const GamePeer& peer, const NetToken& service) const
    {
        // An expired peer locks to null, so a new peer at the same address is not taken for the
        // old one.
        return m_Peer.lock().get() == &peer && m_Service == service;
    }

    const std::weak_ptr<GamePeer> m_Peer;
    const NetToken m_Service;

protected:
    void ConnectNT() override { HandleConnectDone(); }
    void DisconnectNT(const std::string&) override {}
    void SendNT(const NetBuffer& data) override
    {
        if (auto peer = m_Peer.lock())
            peer->Send(data, m_Service);
    }
};

MessageServer::MessageServer(NetworkProtocol protocol)
    : GameServer(protocol),
      m_Context{
          .NTSync = Thread(), .Stat = m_Stat, .CfgInfo = [cfg = std::make_shared<NetworkCfgInfoDc>()] { return cfg; }}
{
    Answer<CEventRequestGetVersionInfo2>([this](const auto&) { return m_Version; });
    Answer<CEventRequestZoneInfo>([this](const auto&) { return m_Zones; });
    Answer<CEventPushAlive_>([](const auto&) { return nullptr; }); // the session sees to these two
    Answer<CEventPushAck_>([](const auto&) { return nullptr; });
    // A faithful server opens the session on accept, so that unconfirmed messages go out again
    // before the client has sent anything.
    OnAccept = [this](GamePeer& peer) {
        if (m_IsFaithful)
            SessionOf(peer, NetToken());
    };
    OnPipe = [this](GamePeer& peer, const NetToken& service) { // over the same link another caller may have been here
        std::erase_if(m_Sessions, [&](const Session& old) {
            const bool isOver = !m_IsFaithful && old.m_Conn->IsFor(peer, service);
            if (isOver)
                old.m_Conn->Dispose();
            return isOver;
        });
    };
    OnPayload = [this](GamePeer& peer, const NetToken& service, NetBuffer& payload) {
        const Session session = SessionOf(peer, service);
        session.m_Conn->HandleRecvDone(payload);
        Handle(*session.m_Caller);
    };
}

MessageServer::~MessageServer()
{
    // Stopping comes first because the loop below touches m_Sessions, which the server's thread
    // uses while it runs.
    Stop();
    Thread().Adopt(); // the connections let go of their sessions on it
    for (auto& session : m_Sessions)
        session.m_Conn->Dispose();
}

// Finds the session of this peer and service or makes one, clearing out old ones on the way.
MessageServer::Session MessageServer::SessionOf(GamePeer& peer, const NetToken& service)
{
    for (const auto& session : m_Sessions)
        if (session.m_Conn->IsFor(peer, service))
            return session;

    Session session;
    std::erase_if(m_Sessions, [&](const Session& old) { // of clients that are gone
        if (!old.m_Conn->m_Peer.expired() && !m_IsFaithful)
            return false;
        old.m_Conn->Dispose();
        // In faithful mode the old caller moves to the new connection, and with it the message
        // numbers and what is still unconfirmed. Otherwise a new client starts with a fresh
        // caller.
        session.m_Caller = m_IsFaithful ? old.m_Caller : nullptr;
        return true;
    });
    if (!session.m_Caller)
        session.m_Caller = std::make_shared<NetCallerNT>(m_Context, "server", [this](int32_t clsid) {
            auto kind = m_Kinds.find(clsid);
            return kind == m_Kinds.end() ? nullptr : kind->second.m_Make();
        });
    session.m_Conn = std::make_shared<Connection>(m_Context, peer.weak_from_this(), service);
    session.m_Caller->Install(session.m_Conn, [](uint32_t) {});
    session.m_Conn->Connect();
    session.m_Caller->LostAuth();
    session.m_Caller->GainAuth(); // what the client did not get over its last connection goes out again
    m_Sessions.push_back(session);
    return session;
}

// Messages of an unknown class, and those whose answer is null, are marked as handed out but get
// no reply.
void MessageServer::Handle(NetCallerNT& caller)
{
    std::deque<NetCallerNT::Received> received;
    caller.TakeReceived(received);
    for (const auto& each : received) {
        caller.HandedOut(each);
        auto kind = m_Kinds.find(each.m_Msg->CLSID());
        auto answer = kind == m_Kinds.end() ? nullptr : kind->second.m_Answer(*each.m_Msg);
        if (!answer)
            continue;
        auto pack = std::make_shared<SendPacket>(answer);
        // The reply carries the serial of its request, by which the two belong together.
        pack->serial = each.m_Serial;
        caller.Send(pack);
    }
}

void MessageServer::Push(std::shared_ptr<NetMessage> msg)
{
    // Clients that connect after this has run do not get the message.
    Thread().Post([this, msg = std::move(msg)] {
        for (const auto& session : m_Sessions)
            session.m_Caller->Send(std::make_shared<SendPacket>(msg));
    });
}
