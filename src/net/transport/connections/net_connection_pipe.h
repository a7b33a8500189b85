// A connection to one service behind the router, named by its token. It rides on the direct link of another caller;
// several pipes to different services share one.
#pragma once
#include "src/net/transport/connections/net_connection_link.h"

namespace BaseUtil {

class NetConnectionPipe : public NetConnection {
public:
    NetConnectionPipe(const NetContext& context, NetToken desToken, std::shared_ptr<NetConnectionLink> link,
                      std::string key);

    const NetToken& DesToken() const { return m_DesToken; }
    const std::shared_ptr<NetConnectionLink>& Link() const { return m_Link; }
    bool IsHeld() const override { return m_Link->IsHeld(); }

    // Called by the link.
    void OnConnectDone();
    void OnRecvDone(NetBuffer& data);
    void OnError(const std::string& reason) { CloseNT(reason); }

protected:
    void ConnectNT() override;
    void DisconnectNT(const std::string& reason) override;
    void SendNT(const NetBuffer& data) override;

private:
    bool IsLoaded() const { return m_Link->GetPipe(m_DesToken).get() == this; }

    const NetToken m_DesToken;
    const std::shared_ptr<NetConnectionLink> m_Link;
};

} // namespace BaseUtil
