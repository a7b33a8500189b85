#include "src/net/transport/connections/net_connection_pipe.h"

#include "src/net/transport/log_net.h"

namespace BaseUtil {

NetConnectionPipe::NetConnectionPipe(const NetContext& context, NetToken desToken,
                                     std::shared_ptr<NetConnectionLink> link, std::string key)
    : NetConnection(context, std::move(key)), m_DesToken(std::move(desToken)), m_Link(std::move(link))
{
}

void NetConnectionPipe::ConnectNT()
{
    if (m_Link->IsDisposed()) // its owner has another one now, and gives us a new pipe over that
        return CloseNT(m_Link->ToString() + ".Dispose");
    m_Link->LoadPipe(std::static_pointer_cast<NetConnectionPipe>(shared_from_this()));
}

void NetConnectionPipe::DisconnectNT(const std::string& reason)
{
    if (IsLoaded())
        m_Link->UnloadPipe(*this, reason);
}

void NetConnectionPipe::SendNT(const NetBuffer& data)
{
    m_Link->SendPipeCmd(PipeCommand::PACK_CONN_DATA, m_DesToken, &data);
    Output(data.length());
}

void NetConnectionPipe::OnConnectDone()
{
    if (!IsConnecting() || !m_Link->IsConnected()) // up already, or another pipe's handler has ended the link
        return;
    m_Link->SendPipeCmd(PipeCommand::PACK_ROUTE_CLIENT_IP, m_DesToken);
    if (IsConnecting()) // the send may have failed and ended it
        HandleConnectDone();
}

void NetConnectionPipe::OnRecvDone(NetBuffer& data)
{
    if (!IsConnected())
        return;
    Input(data.length());
    HandleRecvDone(data);
}

} // namespace BaseUtil
