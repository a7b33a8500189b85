// A direct connection to one address. It cuts the byte stream into frames, keeps itself alive with pings, and plays the
// client's part of the router protocol: it registers its token and carries the pipes of other callers.
#pragma once
#include "src/net/transport/connections/link_packet.h"
#include "src/net/transport/connections/net_connection.h"
#include "src/net/transport/connections/net_interface.h"
#include "src/net/transport/connections/pipe_packet.h"

namespace BaseUtil {

class NetConnectionPipe;

class NetConnectionLink : public NetConnection {
public:
    // The link counts its registrations in the token's serial, where the giver sees them.
    NetConnectionLink(const NetContext& context, NetAddrInfo desAddr, std::shared_ptr<NetToken> srcToken,
                      std::string key);

    const NetAddrInfo& DesAddr() const { return m_DesAddr; }
    const std::shared_ptr<NetToken>& SrcToken() const { return m_SrcToken; }
    // With the token as it was given, or as it has become since.
    bool IsFor(const NetAddrInfo& desAddr, const NetToken& srcToken) const;

    // For pipes, on the network thread.
    // It comes up when the router has confirmed the link. A token has at most one pipe: a second one fails at once.
    void LoadPipe(std::shared_ptr<NetConnectionPipe> pipe);
    // A link that only its pipes have wanted goes down with the last one.
    void UnloadPipe(const NetConnectionPipe& pipe, const std::string& reason);
    std::shared_ptr<NetConnectionPipe> GetPipe(const NetToken& token) const;
    bool HasPipe() const;
    void SendPipeCmd(PipeCommand type, const NetToken& token, const NetBuffer* data = nullptr);
    bool IsHeld() const override { return m_IsHeld; }

protected:
    void ConnectNT() override;
    void DisconnectNT(const std::string& reason) override;
    void SendNT(const NetBuffer& data) override;
    void UpdateNT() override;
    void DisposeNT() override { m_ToNet.Dispose(); }

private:
    struct PipeWrap {
        NetToken m_Token;
        std::shared_ptr<NetConnectionPipe> m_Pipe; // none after it was unloaded
    };

    void OnConnectDone(NetSession& session);
    void OnError(NetSession& session, const std::string& reason);
    void OnRecvDone(NetSession& session, const uint8_t* bytes, int32_t length);
    void HandleLinkPack(LinkPacket& pack);
    void HandleInnerPack(const InnerPacket& pack);
    void HandlePipePack(PipePacket& pack);
    void HoldWhileFull();
    void SendInnerPing();
    void SendLinkPack(const LinkPacket& pack);
    std::vector<std::shared_ptr<NetConnectionPipe>> LoadedPipes() const; // oldest entry first
    PipeWrap* FindWrap(const NetToken& token);

    const NetAddrInfo m_DesAddr;
    const std::shared_ptr<NetToken> m_SrcToken;
    const NetToken m_GivenToken; // m_SrcToken as it came
    NetInterface m_ToNet;
    std::shared_ptr<NetSession> m_Session; // while connecting or connected
    LinkStream m_Received;
    NetBuffer m_SendData;
    LinkPacket m_SendLinkPack, m_RecvLinkPack; // this and the following are reused for every packet
    InnerPacket m_SendInnerPack, m_RecvInnerPack;
    PipePacket m_SendPipePack, m_RecvPipePack;
    std::vector<PipeWrap> m_Pipes;
    bool m_IsConfirmed = false; // the router knows the token
    std::atomic<bool> m_IsHeld = false;
    LogNet::Few m_Lines; // of this connection
};

} // namespace BaseUtil
