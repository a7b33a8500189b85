// The other end of the client's connections, for tests and for the local publisher. It accepts over one transport,
// speaks the link's frames and the router's tokens, and gives each payload to OnPayload, which may answer at once or
// later.
//
//   GameServer server(NetworkProtocol::TCP);
//   server.OnPayload = [](GamePeer& peer, const NetToken&, NetBuffer& payload) { peer.Send(payload); };
//   server.Start();                             // then connect to server.Address()
//
// It can treat its answers badly (m_Answers), and for KCP the datagrams of both sides (m_Datagrams).
#pragma once
#include "src/net/transport/connections/link_packet.h"
#include "src/net/transport/connections/net_interface.h"
#include "src/net/transport/connections/pipe_packet.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_thread_sync.h"
#include "tools/publisher/mishaps.h"

class DatagramRelay;
class GameServer;

class GamePeer : public std::enable_shared_from_this<GamePeer> { // one client; on the server's thread only
public:
    GamePeer(GameServer& server, std::shared_ptr<BaseUtil::NetSession> session);

    // With a service's token it goes through the pipe to that service, else straight over the link.
    void Send(const BaseUtil::NetBuffer& payload, const BaseUtil::NetToken& service = {});
    void SendPipeCmd(BaseUtil::PipeCommand type, const BaseUtil::NetToken& src = {},
                     const BaseUtil::NetBuffer* data = nullptr);
    void SendRaw(const void* bytes, int32_t length); // as they are, for servers gone mad
    void Hold() { m_Session->Hold(true); }           // reads nothing more
    void Close();

    const BaseUtil::NetToken& Token() const { return m_Token; } // as it registered last

private:
    friend class GameServer;
    void OnRecvDone(const uint8_t* bytes, int32_t length);
    void HandleFrame(BaseUtil::LinkPacket& frame);
    void HandlePipePack(BaseUtil::PipePacket& pack);
    void SendFrame(const BaseUtil::NetBuffer& body, bool isInner = false);

    GameServer& m_Server;
    const std::shared_ptr<BaseUtil::NetSession> m_Session;
    BaseUtil::LinkStream m_Received;
    BaseUtil::NetToken m_Token;
    bool m_IsConfirmed = false;
};

class GameServer {
public:
    explicit GameServer(BaseUtil::NetworkProtocol protocol);
    ~GameServer();

    // Set before Start; called on the server's thread. `service` is unknown for what comes straight over the link.
    std::function<void(GamePeer& peer, const BaseUtil::NetToken& service, BaseUtil::NetBuffer& payload)> OnPayload;
    std::function<void(GamePeer& peer)> OnAccept;
    std::function<void(GamePeer& peer, const BaseUtil::NetToken& service)> OnPipe; // it has opened one to the service
    bool m_IsRouter = false;                                                       // asks every client for its token
    Odds m_Answers, m_Datagrams;

    void Start(uint16_t port = 0); // 0: that of the last start, else a free one. Throws when it cannot be had
    void Stop();                   // cuts all clients off
    BaseUtil::NetAddrInfo Address() const { return m_Address; }

    // Runs it on the server's thread and waits for it.
    void Do(std::function<void()> action);

protected:
    BaseUtil::NetThreadSync& Thread() { return m_Thread; }

private:
    friend class GamePeer;
    void Listen(uint16_t port);
    void Accept(BaseUtil::NetSession& session);

    const BaseUtil::NetworkProtocol m_Protocol;
    BaseUtil::NetAddrInfo m_Address;
    BaseUtil::NetStatistics m_Stat;
    BaseUtil::NetThreadSync m_Thread;
    const BaseUtil::NetContext m_Context;

    // From Start to Stop, on its thread.
    std::unique_ptr<BaseUtil::NetInterface> m_ToNet;
    std::unique_ptr<DatagramRelay> m_Relay;
    Mishaps m_Mishaps;
    std::map<int64_t, std::shared_ptr<GamePeer>> m_Peers; // by session
};
