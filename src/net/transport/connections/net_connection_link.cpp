/*
 * Runs one transport session and sorts what comes in by frame: inner packets serve the ping, pipe
 * packets go to the pipe of their sender or drive the registration with the router, and the rest
 * goes to the owner. Whatever goes out is packed into one link frame and leaves through
 * SendLinkPack. Pipes come up only once the router has confirmed the token, and go down with the
 * link. The packet buffers are shared by all calls, so everything after the constructor that
 * touches them belongs on the network thread.
 */
#include "src/net/transport/connections/net_connection_link.h"

#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_error.h"

#include <algorithm>
#include <stdexcept>

namespace BaseUtil {

// The given token is copied from the member, as the parameter has been moved from by then; this
// relies on m_SrcToken being declared before m_GivenToken.
NetConnectionLink::NetConnectionLink(const NetContext& context, NetAddrInfo desAddr, std::shared_ptr<NetToken> srcToken,
                                     std::string key)
    : NetConnection(context, std::move(key)),
      m_DesAddr(std::move(desAddr)),
      m_SrcToken(std::move(srcToken)),
      m_GivenToken(*m_SrcToken),
      m_ToNet(context, m_DesAddr.protocol)
{
    AutoAliveCallback.Add({this, &NetConnectionLink::SendInnerPing});
    m_ToNet.ConnectDoneCallback.Add({this, &NetConnectionLink::OnConnectDone});
    m_ToNet.ErrorCallback.Add({this, &NetConnectionLink::OnError});
    m_ToNet.RecvDoneCallback.Add({this, &NetConnectionLink::OnRecvDone});
}

// Each registration raises the shared serial. A link given serial 0 that now has 1 is found with
// either, so a caller who still holds the first token does not miss it.
bool NetConnectionLink::IsFor(const NetAddrInfo& desAddr, const NetToken& srcToken) const
{
    return m_DesAddr == desAddr && (m_GivenToken == srcToken || *m_SrcToken == srcToken);
}

void NetConnectionLink::ConnectNT()
{
    m_Lines = {};
    // The state is Connecting already, so this close is reported as a failed connect.
    if (!m_ToNet.HasService())
        return CloseNT("no transport for " + m_DesAddr.ToString());
    // The session must be stored before it starts, since its callbacks assert that they come from
    // m_Session.
    m_Session = m_ToNet.AddSession(m_DesAddr.host + ":" + std::to_string(m_DesAddr.port));
    m_Session->Start();
}

// Called by CloseNT while the state is Disconnecting. Clearing m_Received also ends the loop in
// OnRecvDone when a handler closes the link from within it. The pipes hear of the end before the
// link's owner does; one that loads itself again meanwhile reaches OpenNT, which puts the new
// attempt off until this end is through.
void NetConnectionLink::DisconnectNT(const std::string& reason)
{
    if (auto session = std::exchange(m_Session, nullptr))
        m_ToNet.DelSession(session->Id());
    m_SendData.Clear();
    m_Received.Clear();
    m_IsConfirmed = m_IsHeld = false;
    for (const auto& pipe : LoadedPipes())
        pipe->OnError(reason);
}

void NetConnectionLink::OnConnectDone(NetSession& session)
{
    LogNet::Assert(&session == m_Session.get());
    HandleConnectDone();
}

void NetConnectionLink::OnError(NetSession& session, const std::string& reason)
{
    LogNet::Assert(&session == m_Session.get());
    CloseNT(reason);
}

void NetConnectionLink::OnRecvDone(NetSession& session, const uint8_t* bytes, int32_t length)
{
    LogNet::Assert(&session == m_Session.get());
    const auto self = shared_from_this(); // a handler may drop the last reference
    const LogNet::Scope lines(m_Lines);
    // Must come before the frames are handled: it requires a connection, which a handler may end,
    // and a PONG is measured against the tick set here.
    Input(length);
    m_Received.Append(bytes, length);
    while (m_Received.Next(m_RecvLinkPack, m_Context.MaxFrameSize)) { // nothing is left when one ends the connection
        try {
            HandleLinkPack(m_RecvLinkPack);
        } catch (const std::exception& error) { // costs its own frame only
            LogNet::Error("{0}.HandleLinkPack exception {1}", *this, error.what());
        }
    }
    if (m_Received.IsTooLong())
        CloseNT(ToString() + "." + NetError::ToString(NetError::ERR_PacketParserError));
    // Checked once for the whole chunk: frames that have arrived are still delivered, and only
    // further reading stops.
    HoldWhileFull();
}

void NetConnectionLink::UpdateNT()
{
    m_ToNet.Update();
    // IsFull is polled, so this pass is what lets reading go on after an owner has made room.
    HoldWhileFull();
}

// All that comes over the link comes in one row: who has enough holds up the others, too.
void NetConnectionLink::HoldWhileFull()
{
    const auto isFull = [](const NetConnection& connection) { return connection.IsFull && connection.IsFull(); };
    m_IsHeld = m_Session && (isFull(*this) || std::ranges::any_of(m_Pipes, [&](const PipeWrap& wrap) {
                                 return wrap.m_Pipe && isFull(*wrap.m_Pipe);
                             }));
    if (const auto session = m_Session)
        session->Hold(m_IsHeld);
}

// The size and the first 8 bytes decide: a negative size means an inner packet, 8 zero bytes the
// start of a pipe packet, anything else a message for the owner. A message must therefore have at
// least 8 bytes and not begin with 8 zero ones.
void NetConnectionLink::HandleLinkPack(LinkPacket& pack)
{
    constexpr int32_t kKindSize = 8; // what tells a pipe packet from a message envelope
    if (pack.size < 0) {
        if (NetPacket::Data2Pack(pack.data, m_RecvInnerPack))
            HandleInnerPack(m_RecvInnerPack);
    } else if (pack.size < kKindSize) {
        LogNet::Error("{0}.HandleLinkPack invalid pack {1}", *this, pack);
    } else if (NetInStream(pack.data).Peek<int64_t>() != 0) {
        HandleRecvDone(pack.data);
    } else if (NetPacket::Data2Pack(pack.data, m_RecvPipePack)) {
        HandlePipePack(m_RecvPipePack);
    }
}

void NetConnectionLink::HandleInnerPack(const InnerPacket& pack)
{
    LogNet::Trace("{0}.HandleInnerPack pack {1}", *this, pack);
    if (pack.type == InnerCommand::PONG)
        m_SendInnerPack.p2_32 = static_cast<int32_t>(LastRecvTick().Tick() - static_cast<uint32_t>(pack.p1_32));
    else
        LogNet::Error("{0}.HandleInnerPack invalid pack {1}", *this, pack);
}

void NetConnectionLink::HandlePipePack(PipePacket& pack)
{
    switch (pack.type) {
    case PipeCommand::PACK_CONN_DATA:
    case PipeCommand::PACK_CONN_DATA_NO_ACK:
        if (auto pipe = GetPipe(pack.src))
            pipe->OnRecvDone(pack.data);
        break;
    case PipeCommand::PACK_ROUTE_TOKEN_NEED:
        // Pipes that are up stay up; only those loaded from now on wait for the next confirmation.
        m_IsConfirmed = false;
        SendPipeCmd(PipeCommand::PACK_ROUTE_TOKEN_REG, pack.src);
        break;
    case PipeCommand::PACK_ROUTE_TOKEN_REG:
        m_IsConfirmed = true;
        // The serial is raised before the answer, which has to carry the new one, and the answer
        // leaves before the pipes are told, so that the router reads it ahead of anything they
        // say.
        m_SrcToken->SetSerial(static_cast<int16_t>(m_SrcToken->Serial() + 1));
        SendPipeCmd(PipeCommand::PACK_ROUTE_TOKEN_REG, pack.src);
        // This walks a copy, as handlers may load and unload pipes. The rest of the copy is still
        // called when one of them ends the link, so a pipe may get this call while it waits for
        // the next link.
        for (const auto& pipe : LoadedPipes())
            pipe->OnConnectDone();
        break;
    case PipeCommand::PACK_ROUTE_TOKEN_ERROR: {
        uint32_t error = 0;
        if (pack.data.length() < int32_t(sizeof(error)))
            return CloseNT(NetError::ToString(NetError::ERR_PacketParserError));
        NetInStream(pack.data).Read(error);
        CloseNT(BaseUtil::ToString(static_cast<RouterError>(error)));
        break;
    }
    case PipeCommand::PACK_ROUTE_TIME_SYNC:
        break;
    default:
        LogNet::Warning("{0}.HandlePipePack type {1}", *this, BaseUtil::ToString(pack.type));
    }
}

// Sends our own tick, which the PONG brings back, together with the last round trip measured, 0
// before the first. The negative size marks the frame as an inner one.
void NetConnectionLink::SendInnerPing()
{
    m_SendInnerPack.type = InnerCommand::PING;
    m_SendInnerPack.p1_32 = static_cast<int32_t>(TimeHelper::RunTicks());
    LogNet::Trace("{0}.SendInnerPack pack {1}", *this, m_SendInnerPack);
    if (!NetPacket::Pack2Data(m_SendInnerPack, m_SendLinkPack.data))
        return;
    m_SendLinkPack.size = -m_SendLinkPack.data.length();
    SendLinkPack(m_SendLinkPack);
}

void NetConnectionLink::SendNT(const NetBuffer& data)
{
    m_SendLinkPack.data.Clear();
    m_SendLinkPack.data.Append(data.bytes(), data.length());
    m_SendLinkPack.size = data.length();
    SendLinkPack(m_SendLinkPack);
}

// Packs twice: 5 bytes of data become a pipe packet of 49 and a frame of 53. The source is the
// token as it is now, with its current serial.
void NetConnectionLink::SendPipeCmd(PipeCommand type, const NetToken& token, const NetBuffer* data)
{
    LogNet::Trace([&] {
        return ToString() + ".SendPipeCmd type " + BaseUtil::ToString(type) + ", token " + token.ToString() +
               (data ? ", data " + data->ToString() : "");
    });
    m_SendPipePack.type = type;
    m_SendPipePack.src = *m_SrcToken;
    m_SendPipePack.des = token;
    m_SendPipePack.data.Clear();
    if (data)
        m_SendPipePack.data.Append(data->bytes(), data->length());
    m_SendPipePack.size = m_SendPipePack.data.length();
    if (!NetPacket::Pack2Data(m_SendPipePack, m_SendLinkPack.data))
        return;
    m_SendLinkPack.size = m_SendLinkPack.data.length();
    SendLinkPack(m_SendLinkPack);
}

void NetConnectionLink::SendLinkPack(const LinkPacket& pack)
{
    LogNet::Assert(IsConnected());
    if (!m_Session || !NetPacket::Pack2Data(pack, m_SendData))
        return;
    // Taken before the send, because a send that fails may end the connection and clear
    // m_SendData.
    const int32_t length = m_SendData.length();
    m_Session->Send(m_SendData.bytes(), length);
    Output(length);
}

// The pointer holds only until m_Pipes grows.
NetConnectionLink::PipeWrap* NetConnectionLink::FindWrap(const NetToken& token)
{
    auto found = std::find_if(m_Pipes.begin(), m_Pipes.end(), [&](auto& wrap) { return wrap.m_Token == token; });
    return found == m_Pipes.end() ? nullptr : &*found;
}

std::shared_ptr<NetConnectionPipe> NetConnectionLink::GetPipe(const NetToken& token) const
{
    auto* wrap = const_cast<NetConnectionLink*>(this)->FindWrap(token);
    return wrap ? wrap->m_Pipe : nullptr;
}

std::vector<std::shared_ptr<NetConnectionPipe>> NetConnectionLink::LoadedPipes() const
{
    std::vector<std::shared_ptr<NetConnectionPipe>> pipes;
    for (const PipeWrap& wrap : m_Pipes)
        if (wrap.m_Pipe)
            pipes.push_back(wrap.m_Pipe);
    return pipes;
}

bool NetConnectionLink::HasPipe() const
{
    return !LoadedPipes().empty();
}

// An entry outlives its pipe and is used again for the same token. The pipe is stored before the
// link is opened, so that a failing attempt reaches it through DisconnectNT. On a link that is up
// but not confirmed OpenNT does nothing, and the pipe waits for the router.
void NetConnectionLink::LoadPipe(std::shared_ptr<NetConnectionPipe> pipe)
{
    PipeWrap* wrap = FindWrap(pipe->DesToken());
    if (!wrap)
        wrap = &m_Pipes.emplace_back(PipeWrap{pipe->DesToken(), nullptr});
    if (wrap->m_Pipe == pipe)
        return;
    if (wrap->m_Pipe) {
        const std::string reason =
            ToString() + ".LoadPipe conflict pipe " + pipe->ToString() + " " + wrap->m_Pipe->ToString();
        LogNet::Error(reason);
        return pipe->OnError(reason);
    }
    wrap->m_Pipe = pipe;
    if (m_IsConfirmed)
        pipe->OnConnectDone();
    else
        OpenNT();
}

void NetConnectionLink::UnloadPipe(const NetConnectionPipe& pipe, const std::string& reason)
{
    PipeWrap* wrap = FindWrap(pipe.DesToken());
    // A second pipe that was refused has the same token, and must not unload the first.
    if (!wrap || wrap->m_Pipe.get() != &pipe)
        return;
    // Emptied before the close, so that DisconnectNT does not tell the leaving pipe of an end it
    // has caused itself.
    wrap->m_Pipe.reset();
    if (!HasPipe() && !IsWanted())
        CloseNT(reason);
}

} // namespace BaseUtil
