/*
 * Stands between a link and its channels: calls go down through a session to its channel, and the
 * channel's events come back through the session to the callbacks of the interface. The interface
 * owns the sessions in a map by id, and each session refers back to it without owning it. Either
 * side may start the removal of a session, and handlers may do so in the middle of an event.
 */
#include "src/net/transport/connections/net_interface.h"

#include "src/net/transport/log_net.h"
#include "src/net/transport/net_statistics.h"

#include <stdexcept>

namespace BaseUtil {

NetSession::NetSession(NetInterface& owner, std::shared_ptr<AChannel> channel)
    : m_Owner(owner), m_Channel(std::move(channel))
{
    m_Channel->ErrorCallback.Add({this, &NetSession::OnError});
    m_Channel->RecvDoneCallback.Add({this, &NetSession::OnRecvDone});
    if (m_Channel->Way() == ChannelWay::Connect)
        m_Channel->ConnectDoneCallback.Add({this, &NetSession::OnConnectDone});
}

// A failing owner is logged and costs its own event only: the channel goes on receiving.
template <class F>
void NetSession::Handle(const char* what, const F& call)
{
    const auto self = shared_from_this(); // the owner may drop this session
    // An event that comes after Dispose() ends here and does not reach the owner.
    if (IsDisposed())
        return;
    LogNet::Trace("BaseUtil.NetSession.On{0} channel {1}", what, *m_Channel);
    try {
        call();
    } catch (const std::exception& error) {
        LogNet::Error("BaseUtil.NetSession.Handle{0} channel {1} exception {2}", what, *m_Channel, error.what());
    }
}

void NetSession::Start()
{
    if (IsDisposed())
        return;
    LogNet::Trace("BaseUtil.NetSession.Start channel {0}", *m_Channel);
    m_Channel->Start();
}

void NetSession::Send(const uint8_t* bytes, int32_t length)
{
    const auto self = shared_from_this();
    if (IsDisposed())
        return;
    LogNet::Trace("BaseUtil.NetSession.Send channel {0} length {1}", *m_Channel, length);
    try {
        m_Channel->Send(bytes, length);
        // Reached only if the channel took the bytes, since an exception skips it. The error is
        // then reported from within Send(), so the session may be gone when the call returns.
        m_Owner.Context().Stat.Send(length);
    } catch (const std::exception& error) {
        LogNet::Error("BaseUtil.NetSession.Send channel {0} exception {1}", *m_Channel, error.what());
        m_Owner.ErrorCallback(*this, error.what());
    }
}

// Works together with DelSession(), which calls back here. Whichever comes first, the disposed
// mark and the erased map entry stop the second round, and the channel is disposed once.
void NetSession::Dispose()
{
    if (IsDisposed())
        return;
    // The map may hold the last reference, and DelSession() drops it before the channel is closed.
    const auto self = shared_from_this();
    ADisposableObject::Dispose(); // first: what the channel says while it closes is of no interest
    m_Owner.DelSession(Id());
    m_Channel->Dispose();
}

void NetSession::OnError(AChannel& channel)
{
    Handle("Error", [&] { m_Owner.ErrorCallback(*this, std::string(channel.Error())); });
}

void NetSession::OnConnectDone(AChannel&)
{
    Handle("ConnectDone", [&] { m_Owner.ConnectDoneCallback(*this); });
}

void NetSession::OnRecvDone(AChannel&, const uint8_t* bytes, int32_t length)
{
    Handle("RecvDone", [&] {
        LogNet::Trace("BaseUtil.NetSession.HandleRecvDone channel {0} length {1}", *m_Channel, length);
        // Counted before the handlers run, so one that throws does not lose the traffic.
        m_Owner.Context().Stat.Recv(length);
        m_Owner.RecvDoneCallback(*this, bytes, length);
    });
}

NetInterface::NetInterface(const NetContext& context, NetworkProtocol protocol)
    : m_Context(context), m_Service(context.ServiceMaker(context.NTSync, protocol, nullptr))
{
    // AddSession() uses the service without a check, so ask HasService() before it. Update() and
    // Dispose() do without one.
    LogNet::Assert(m_Service != nullptr);
}

NetInterface::NetInterface(const NetContext& context, NetworkProtocol protocol, const std::string& address)
    : m_Context(context)
{
    try {
        const IPEndPoint local = NetAddrHelper::AddrToIPEndPoint(address);
        m_Service = context.ServiceMaker(context.NTSync, protocol, &local);
        // The session is in the map before the handlers see it, so they can find or delete it by
        // id.
        m_Service->AcceptDoneCallback.Add(
            [this](const std::shared_ptr<AChannel>& channel) { AcceptDoneCallback(*AddSession(channel)); });
    } catch (...) {
        std::throw_with_nested(std::runtime_error("Network Awake Error " + address));
    }
}

NetInterface::~NetInterface()
{
    // Sessions refer to this object, and others may still hold them. Once disposed, they no longer
    // call into it.
    Dispose();
}

std::shared_ptr<NetSession> NetInterface::AddSession(const std::string& address)
{
    return AddSession(m_Service->AddChannel(address));
}

std::shared_ptr<NetSession> NetInterface::AddSession(std::shared_ptr<AChannel> channel)
{
    auto session = std::make_shared<NetSession>(*this, std::move(channel));
    m_Sessions[session->Id()] = session;
    return session;
}

std::shared_ptr<NetSession> NetInterface::GetSession(int64_t id) const
{
    auto found = m_Sessions.find(id);
    return found == m_Sessions.end() ? nullptr : found->second;
}

void NetInterface::DelSession(int64_t id)
{
    if (auto session = GetSession(id)) {
        // Erased first, so that the DelSession() inside Dispose() finds nothing; the local pointer
        // keeps the session alive meanwhile.
        m_Sessions.erase(id);
        session->Dispose();
    }
}

void NetInterface::Update()
{
    if (m_Service)
        m_Service->Update();
}

void NetInterface::Dispose()
{
    // Starts from the beginning each time, because a removal changes the map and would break an
    // iterator.
    while (!m_Sessions.empty())
        DelSession(m_Sessions.begin()->first);
    if (m_Service)
        m_Service->Dispose();
}

} // namespace BaseUtil
