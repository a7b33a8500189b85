// Connections over KCP: reliable messages in UDP datagrams, with a handshake in front and the ids of both ends in every
// datagram. Several channels share one socket.
//
//   SYN  1, uint32 requester's id                                  5 bytes; repeated until the ACK comes
//   ACK  2, uint32 acceptor's id, uint32 requester's id            9 bytes; repeated until the first MSG comes
//   FIN  3, uint32 sender's id, uint32 receiver's id, int32 code   13 bytes; a NetError code
//   MSG  4, uint32 sender's id, uint32 receiver's id, block        10 bytes or more; the block is KCP's
//
// All numbers are little-endian. The requester's id is KCP's own conversation number too.
#pragma once
#include "src/base/time/time_helper.h"
#include "src/net/transport/channels/channel.h"
#include "src/net/transport/channels/kcp.h"
#include "src/net/transport/channels/sockets.h"
#include "src/net/transport/log_net.h"

#include <chrono>
#include <deque>
#include <optional>

namespace BaseUtil {

class KChannel;
class NetThreadSync;

class KService : public AService, public std::enable_shared_from_this<KService> {
public:
    explicit KService(NetThreadSync& thread);
    void Listen(const IPEndPoint& endPoint); // throws when it cannot
    ~KService() override;

    std::shared_ptr<AChannel> AddChannel(const std::string& address) override;
    IPEndPoint LocalEndPoint() const override { return FromSystem(m_Socket.local_endpoint()); }
    void Update() override;
    void Dispose() override;

    // For its channels.
    NetThreadSync& Thread() const { return m_Thread; }
    tick_t CurTick() const { return m_CurTick; } // of the pass
    void Open(const udp& family);                // does nothing when the socket is of that family already
    ErrorCode SendTo(const udp::endpoint& to, const uint8_t* datagram, int32_t length);
    void SeeOff(std::shared_ptr<KChannel> channel); // it has ended, but its last words are still under way

private:
    void Recv();
    void OnRecvDone(const uint8_t* datagram, int32_t length);
    void OnSyn(uint32_t remoteConv);
    void UpdateLeaving(const tick_t& curTick);
    void CloseSocket();
    std::shared_ptr<KChannel> FindChannel(uint32_t localConv); // only when the datagram came from its peer

    NetThreadSync& m_Thread;
    udp::socket m_Socket;
    udp::endpoint m_Sender; // of the datagram that came last
    uint8_t m_RecvBuffer[8192];
    tick_t m_CurTick;
    uint32_t m_ConnGenerator = 1000; // id of the channel accepted last
    bool m_IsListening = false;
    LogNet::Few m_Lines; // anybody may send us datagrams

    // While somebody leaves, the thread steps the service by itself: its owner may be gone, too.
    std::vector<std::shared_ptr<KChannel>> m_Leaving;
    std::shared_ptr<const void> m_Farewell;
};

class KChannel : public AChannel, public std::enable_shared_from_this<KChannel> {
public:
    enum class State { None, Accepting, Connecting, Connected };

    KChannel(KService& service, uint32_t localConv, IPEndPoint host);                                  // requester
    KChannel(KService& service, uint32_t localConv, const udp::endpoint& remote, uint32_t remoteConv); // acceptor

    std::string ToString() const override;
    void Start() override;
    void Dispose() override;

    // For the service.
    uint32_t LocalConv() const { return static_cast<uint32_t>(Id()); }
    uint32_t RemoteConv() const { return m_RemoteConv; } // 0 until the ACK
    const udp::endpoint& Remote() const { return m_Remote; }
    void Update();
    void OnConnectDone(uint32_t remoteConv);
    void OnError(int32_t code);
    void OnStranger(const udp::endpoint& sender); // who knows our id: a server with several addresses, perhaps
    void OnRecvDone(const uint8_t* block, int32_t length);
    bool HasLeft(); // the peer has acknowledged the last words, or never will

protected:
    void Write(const uint8_t* bytes, int32_t length) override;
    int64_t Unsent() const override { return m_Unsent; }
    NetError::Code TooMuchUnsent() const override { return NetError::ERR_KcpWaitSendSizeTooLarge; }
    void ReadOn() override;

private:
    void Handshake(); // sends the SYN or ACK, again and again
    void Step();
    void KcpUpdate();
    void SendTo(uint8_t kind, const void* tail = nullptr, int32_t length = 0);

    KService& m_Service;
    const IPEndPoint m_Host; // of a requester; may be a name
    std::unique_ptr<HostLookup> m_Lookup;
    udp::endpoint m_Remote;
    uint32_t m_RemoteConv = 0;
    State m_State = State::None;
    std::optional<Kcp> m_Kcp;                   // once both ids are known
    std::deque<std::vector<uint8_t>> m_Waiting; // to be sent: KCP gets no more than it can have under way
    int64_t m_Unsent = 0;                       // bytes in it
    std::vector<uint8_t> m_Message, m_Datagram; // reused
    tick_t m_CreateTick, m_LastUpdateTick;
    int32_t m_Code = 0;    // of the FIN received; goes back in this end's FIN
    ErrorCode m_SendError; // reported with the next pass: a send comes from deep inside KCP or the owner
    bool m_HasPeerLeft = false, m_IsStrangerTold = false;
    std::chrono::steady_clock::time_point m_LeaveUntil;
};

} // namespace BaseUtil
