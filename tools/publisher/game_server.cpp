/*
 * Runs a game server on a network thread of its own and speaks the link's framing with each
 * client. Bytes from a session go to its GamePeer, which cuts them into frames, answers pings and
 * token registrations itself, and hands payloads to the server's callbacks. Payload answers pass
 * through Mishaps on their way out, while pongs and pipe commands sent directly do not. Start
 * builds everything on that thread through Do, and Stop takes it down there before the thread
 * ends.
 */
#include "tools/publisher/game_server.h"

#include "tools/publisher/datagram_relay.h"

#include <future>
#include <random>

using namespace BaseUtil;

GamePeer::GamePeer(GameServer& server, std::shared_ptr<NetSession> session)
    : m_Server(server), m_Session(std::move(session))
{
}

void GamePeer::SendRaw(const void* bytes, int32_t length)
{
    m_Session->Send(static_cast<const uint8_t*>(bytes), length);
}

void GamePeer::Close()
{
    m_Session->Dispose();
    m_Server.m_Peers.erase(m_Session->Id()); // last: it may hold the only reference
}

void GamePeer::SendFrame(const NetBuffer& body, bool isInner)
{
    NetBuffer frame;
    NetOutStream outs(frame);
    // The sign of the length tells the kinds of frame apart: a body of 5 bytes is announced as 5,
    // or as -5 for an inner packet such as a pong.
    outs.Write(isInner ? -body.length() : body.length());
    outs.Write(body, false);
    SendRaw(frame.bytes(), frame.length());
}

void GamePeer::Send(const NetBuffer& payload, const NetToken& service)
{
    // The peer and copies of the payload and token go along, so the answer can still be sent after
    // the caller's buffer is gone or the peer has left m_Peers.
    m_Server.m_Mishaps.Pass([self = shared_from_this(), payload, service] {
        if (service == NetToken())
            self->SendFrame(payload);
        else
            self->SendPipeCmd(PipeCommand::PACK_CONN_DATA, service, &payload);
    });
}

void GamePeer::SendPipeCmd(PipeCommand type, const NetToken& src, const NetBuffer* data)
{
    PipePacket pack;
    pack.type = type;
    pack.src = src;
    pack.des = m_Token;
    if (data)
        pack.data = *data;
    pack.size = pack.data.length();
    NetBuffer body;
    NetPacket::Pack2Data(pack, body);
    SendFrame(body);
}

void GamePeer::OnRecvDone(const uint8_t* bytes, int32_t length)
{
    m_Received.Append(bytes, length);
    // One read may hold several frames or only part of one; the rest waits in m_Received. The
    // session is checked before each frame because a callback may close the peer halfway through.
    for (LinkPacket frame; !m_Session->IsDisposed() && m_Received.Next(frame, m_Server.m_Context.MaxFrameSize);)
        HandleFrame(frame);
    if (m_Received.IsTooLong())
        Close();
}

void GamePeer::HandleFrame(LinkPacket& frame)
{
    InnerPacket inner;
    PipePacket pipe;
    // Negative sizes are inner packets, of which only pings are answered. Otherwise eight leading
    // zero bytes mark a pipe packet, so a straight payload must not begin with them. Anything else
    // goes to OnPayload with an empty token.
    if (frame.size < 0) {
        if (!NetPacket::Data2Pack(frame.data, inner) || inner.type != InnerCommand::PING)
            return;
        inner.type = InnerCommand::PONG;
        NetPacket::Pack2Data(inner, frame.data);
        SendFrame(frame.data, true);
    } else if (frame.size >= 8 && NetInStream(frame.data).Peek<int64_t>() == 0) {
        if (NetPacket::Data2Pack(frame.data, pipe))
            HandlePipePack(pipe);
    } else if (m_Server.OnPayload) {
        m_Server.OnPayload(*this, NetToken(), frame.data);
    }
}

void GamePeer::HandlePipePack(PipePacket& pack)
{
    if (pack.type == PipeCommand::PACK_ROUTE_TOKEN_REG) {
        m_Token = pack.src;
        // Only the first registration is answered; as each answer brings on another registration,
        // answering all would never end. Later ones just replace m_Token.
        if (!std::exchange(m_IsConfirmed, true)) // it registers once more then, with the next serial
            SendPipeCmd(PipeCommand::PACK_ROUTE_TOKEN_REG);
    } else if (pack.type == PipeCommand::PACK_ROUTE_CLIENT_IP && m_Server.OnPipe) {
        m_Server.OnPipe(*this, pack.des);
    } else if (pack.type == PipeCommand::PACK_CONN_DATA && m_Server.OnPayload) {
        m_Server.OnPayload(*this, pack.des, pack.data);
    }
}

GameServer::GameServer(NetworkProtocol protocol) : m_Protocol(protocol), m_Context{.NTSync = m_Thread, .Stat = m_Stat}
{
}

GameServer::~GameServer()
{
    Stop();
}

void GameServer::Do(std::function<void()> action)
{
    // The task is shared so that the posted function can be copied. Waiting on its future also
    // rethrows what the action threw, which is how a failed Listen reaches the caller of Start.
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(action));
    m_Thread.Post([task] { (*task)(); });
    task->get_future().get();
}

void GameServer::Start(uint16_t port)
{
    m_Thread.Init();
    Do([&] {
        // The address outlives Stop, so a restart without a port comes back where clients expect
        // it.
        if (port == 0)
            port = m_Address.port;
        if (port != 0)
            return Listen(port);
        // Below those that the system hands out: nobody else gets it between a Stop and the next Start.
        std::random_device random;
        for (int tries = 100;; --tries)
            try {
                // Picks from 20000 to 31999. After 101 taken ports the last error goes to the
                // caller.
                return Listen(static_cast<uint16_t>(20000 + random() % 12000));
            } catch (const std::runtime_error&) { // taken
                if (tries == 0)
                    throw;
            }
    });
}

void GameServer::Listen(uint16_t port)
{
    // With a relay, clients must meet it at the public port, so the interface takes a free one
    // instead. It has to be made first, because the relay needs its actual address.
    const bool isRelayed = m_Datagrams != Odds();
    m_ToNet =
        std::make_unique<NetInterface>(m_Context, m_Protocol, "127.0.0.1:" + std::to_string(isRelayed ? 0 : port));
    if (isRelayed)
        m_Relay = std::make_unique<DatagramRelay>(m_Thread, port, m_ToNet->Service().LocalEndPoint(), m_Datagrams);
    m_ToNet->AcceptDoneCallback.Add({this, &GameServer::Accept});
    m_ToNet->ErrorCallback.Add([this](NetSession& session, const std::string&) {
        m_Peers.erase(session.Id());
        session.Dispose();
    });
    m_ToNet->RecvDoneCallback.Add([this](NetSession& session, const uint8_t* bytes, int32_t length) {
        if (auto peer = m_Peers.find(session.Id()); peer != m_Peers.end())
            std::shared_ptr(peer->second)->OnRecvDone(bytes, length); // it may be closed meanwhile
    });
    m_Mishaps = Mishaps(m_Answers);
    m_Thread.UpdateCallback = [this](const tick_t&) {
        m_ToNet->Update();
        m_Mishaps.Update();
        if (m_Relay)
            m_Relay->Update();
    };
    m_Address = {m_Protocol == NetworkProtocol::WebSocket ? "ws://127.0.0.1" : "127.0.0.1", port, m_Protocol};
}

void GameServer::Stop()
{
    // Makes a second Stop harmless, such as the destructor's after an explicit one.
    if (!m_Thread.IsExist())
        return;
    // The update callback goes first, since it uses the interface and the relay. They are
    // destroyed on the thread they work on, which must therefore still be running.
    Do([&] {
        m_Thread.UpdateCallback.Clear();
        m_Peers.clear();
        m_ToNet.reset();
        m_Relay.reset();
    });
    m_Thread.Reset();
}

void GameServer::Accept(NetSession& session)
{
    auto peer = std::make_shared<GamePeer>(*this, session.shared_from_this());
    // Entered before the session starts, because received bytes are dropped when no peer is found
    // under the session's id.
    m_Peers[session.Id()] = peer;
    session.Start();
    if (m_IsRouter)
        peer->SendPipeCmd(PipeCommand::PACK_ROUTE_TOKEN_NEED);
    if (OnAccept)
        OnAccept(*peer);
}
