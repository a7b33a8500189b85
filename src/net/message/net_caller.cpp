/*
 * Owns a caller's connection and tells the caller on the main thread what becomes of it. Install
 * puts a connection in place and hangs MainThreadPost on its callbacks, which only post actions to
 * the main thread's queue. There a success goes to HandleConnectDone, while an end is first kept
 * in m_WhyClosed. Leave reads m_NT->m_State to tell a failed attempt from a closed connection and
 * raises the matching event; Disconnect and a replacement use it directly. DescribeNetCaller
 * offers the class to scripts, whose calls run as tasks started by CallForScript.
 */
#include "src/net/message/net_caller.h"

#include "engine/core/class_argument.h"
#include "src/net/message/lua_messages.h"
#include "src/net/message/net_center.h"
#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/log_net.h"

namespace BaseUtil {

namespace {
NetCenter& Center()
{
    if (auto* center = NetCenter::Instance())
        return *center;
    // The constructor binds m_Center to this result, so without the hub no caller comes into being
    // at all.
    throw std::logic_error("a caller without the network hub");
}

// A handler that fails, a script's perhaps, keeps neither the others nor the caller from going on.
template <class... A, class... B>
void Raise(const tessel::Event<A...>& event, const char* name, const std::shared_ptr<NetCaller>& caller,
           const B&... arguments)
{
    event.Each([&](const auto& handler) {
        try {
            handler(caller, arguments...);
        } catch (...) {
            LogNet::CurrentException(caller->ToString(), name);
        }
    });
}
} // namespace

// Takes what happens on the network thread to the caller, a frame later, if that still lives then.
struct NetCaller::MainThreadPost {
    void OnConnectDoneNT(NetConnection& from) const
    {
        LogNet::Trace("{0}.OnConnectDone conn {1}", m_Name, from);
        // Two posts rather than one, because each is checked anew when it runs: if a handler that
        // hears of the old end replaces the connection or disposes the caller, the second one does
        // nothing.
        PostOf(from, [](NetCaller& caller) { // a pipe may have opened it anew before all from the last time is told
            if (caller.m_WhyClosed)
                caller.Leave(*std::exchange(caller.m_WhyClosed, std::nullopt));
        });
        PostOf(from, [](NetCaller& caller) {
            caller.m_Lines = {};
            if (caller.CallRemaining() > 0)
                caller.m_Conn->Keep(); // their answers come over this one
            caller.HandleConnectDone();
        });
    }
    // Serves failed attempts and closed connections alike. The event's name is for the log only;
    // which of the two the owner hears of is decided in Leave, by the caller's state.
    void OnEndNT(std::string_view event, NetConnection& from, const std::string& reason) const
    {
        LogNet::Trace("{0}.{1} conn {2}, reason {3}", m_Name, event, from, reason);
        PostOf(from, [reason](NetCaller& caller) {
            caller.m_WhyClosed = reason;
            caller.HandleEvent();
        });
    }
    void AskConnectNT(uint32_t resets) const
    {
        Post([resets](NetCaller& caller) {
            if (resets == caller.m_Calls.Resets()) // else the message that asked is gone
                caller.Connect();
        });
    }

    using Action = std::function<void(NetCaller&)>;
    // An event of a connection counts when the caller still has that one and did not leave it since.
    void PostOf(NetConnection& from, Action action) const
    {
        // The attempt is read now, while the event happens, and compared later on the main thread.
        // Holding the connection itself keeps its address from being used again by a new one, so
        // comparing the pointers is enough.
        Post([conn = from.shared_from_this(), attempt = from.Attempt(), action](NetCaller& caller) {
            if (caller.m_Conn == conn && conn->IsCurrent(attempt))
                action(caller);
        });
    }
    void Post(Action action) const
    {
        // The action waits with a weak reference, so a queued event neither keeps a caller alive
        // nor reaches one that was disposed in the meantime.
        m_Queue.Post([self = m_Caller, action] {
            if (auto caller = self.lock(); caller && !caller->IsDisposed())
                action(*caller);
        });
    }

    // Weak, since the caller owns the connection whose callbacks hold this record; a strong
    // reference would be a ring that keeps both alive.
    std::weak_ptr<NetCaller> m_Caller;
    NetMThreadSync& m_Queue;
    // Copied when the connection is installed, so that the network thread can log without touching
    // the caller.
    std::string m_Name;
};

// The type is handed in because typeid(*this) names only the base while a derived object is still
// being built. m_Center has to stay declared before m_NT, whose initializer uses it.
NetCaller::NetCaller(std::string key, const std::type_info& type)
    : ADisposableObjectWithKey(std::move(key)),
      m_Center(Center()),
      m_NT(std::make_shared<NetCallerNT>(m_Center.Context(), tessel::ClassName(type) + "(" + Key() + ")"))
{
}

// Disposes the connection without telling anybody: the events need shared_from_this, which throws
// once the last reference is gone.
NetCaller::~NetCaller()
{
    if (m_Conn)
        m_Conn->Dispose();
}

void NetCaller::Init()
{
    LogNet::Trace("{0}.Init", *this);
    Reset(ToString() + ".Init");
}

void NetCaller::Reset(const std::string& reason)
{
    LogNet::Trace("{0}.Reset reason {1}", *this, reason);
    CallRecovered();
    ResetCall(CallResultType::CallReset);
    Disconnect(reason);
    // Comes last, so a push handler that a callback registers during the reset is lost as well.
    // Since Init resets too, handlers are to be registered after it.
    ClearPushHandlers();
}

void NetCaller::Dispose()
{
    if (IsDisposed())
        return;
    auto self = shared_from_this(); // a callback may let the last reference go
    // Marks the caller as deleted before any callback runs, so that Connect, SetLink2Conn and a
    // second Dispose called from there do nothing.
    ADisposableObjectWithKey::Dispose();
    m_NT->Dispose();
    Reset(ToString() + ".Dispose");
    // Only after Reset, which still needs m_Conn to disconnect it. The owner has heard of the end
    // by then, so the Leave inside Install finds the state Disconnected and tells nothing again.
    Install(nullptr);
}

bool NetCaller::SetLink2Conn(const NetAddrInfo& desAddr, const std::shared_ptr<NetToken>& srcToken)
{
    if (!srcToken)
        throw std::invalid_argument(ToString() + ".SetLink2Conn needs a token"); // a script gets it as its error
    LogNet::Trace("{0}.SetLink2Conn addr {1}, token {2}", *this, desAddr, *srcToken);
    if (IsDisposed()) {
        LogNet::Warning("{0}.SetLink2Conn on a caller that is deleted", *this);
        return false;
    }
    // The same address and token again leave the connection alone, with all that is under way on
    // it.
    if (auto link = Link(); link && link->IsFor(desAddr, *srcToken))
        return false;
    // A name left from an earlier pipe would be wrong, as a link needs no proxy.
    m_PipeProxyKey.clear();
    Install(std::make_shared<NetConnectionLink>(m_Center.Context(), desAddr, srcToken, Key()));
    return true;
}

bool NetCaller::SetPipe2Conn(const NetToken& desToken, const std::string& proxyKey)
{
    LogNet::Trace("{0}.SetPipe2Conn token {1}, proxy {2}", *this, desToken, proxyKey);
    if (IsDisposed()) {
        LogNet::Warning("{0}.SetPipe2Conn on a caller that is deleted", *this);
        return false;
    }
    auto proxy = m_Center.CallCenter().GetCaller(proxyKey);
    // The proxy must exist already and have a direct link itself: Link() is empty for a caller
    // that rides on a pipe, so pipes cannot be stacked.
    auto link = proxy ? proxy->Link() : nullptr;
    if (!link) {
        LogNet::Error("{0}.SetPipe2Conn, token {1}, cannot find proxy {2}", *this, desToken, proxyKey);
        return false;
    }
    // The link is compared too. When the proxy has got a new link since, the pipe still rides on
    // the old one and must be made anew, even for the same token.
    if (auto installed = Pipe(); installed && installed->DesToken() == desToken && installed->Link() == link)
        return false;
    m_PipeProxyKey = proxyKey;
    auto pipe = std::make_shared<NetConnectionPipe>(m_Center.Context(), desToken, link, Key());
    // Captures m_NT and not the caller, so the pipe does not keep its owner alive.
    pipe->AutoAliveCallback.Add([nt = m_NT] { nt->Alive(); }); // a link pings by itself
    Install(std::move(pipe));
    return true;
}

std::shared_ptr<NetConnectionLink> NetCaller::Link() const
{
    return std::dynamic_pointer_cast<NetConnectionLink>(m_Conn);
}

std::shared_ptr<NetConnectionPipe> NetCaller::Pipe() const
{
    return std::dynamic_pointer_cast<NetConnectionPipe>(m_Conn);
}

std::string NetCaller::GetConnInfo() const
{
    if (auto link = Link())
        return link->DesAddr().ToString();
    // A pipe gives the address of the link below it, then a comma and the token of the service;
    // without a connection the text is empty.
    auto pipe = Pipe();
    return pipe ? pipe->Link()->DesAddr().ToString() + ", " + pipe->DesToken().ToString() : "";
}

void NetCaller::Install(std::shared_ptr<NetConnection> conn)
{
    // Exchanged before anything else, so that events of the old connection still in the queue no
    // longer match m_Conn and are dropped by PostOf.
    auto old = std::exchange(m_Conn, conn);
    // Needs a caller that a shared_ptr holds already. In a constructor weak_from_this is empty,
    // and every event would be lost without a word.
    const MainThreadPost post{weak_from_this(), m_Center.MTSync(), ToString()};
    m_NT->Install(conn, std::bind_front(&MainThreadPost::AskConnectNT, post));
    if (conn) {
        conn->ConnectDoneCallback.Add(std::bind_front(&MainThreadPost::OnConnectDoneNT, post));
        conn->ConnectFailedCallback.Add(std::bind_front(&MainThreadPost::OnEndNT, post, "OnConnectFailed"));
        conn->ConnectClosedCallback.Add(std::bind_front(&MainThreadPost::OnEndNT, post, "OnConnectClosed"));
        // After the callbacks are added, so that none of its events can be missed.
        conn->Init();
    }
    // The old one goes when the new one is in place: a handler that Leave calls may use Connect at
    // once and gets the new connection.
    if (old) {
        const std::string reason = "connection replaced";
        old->Disconnect(reason);
        old->Dispose();
        Leave(reason);
    }
}

void NetCaller::Connect()
{
    if (!m_Conn)
        return LogNet::Error("{0}.Connect not has connection", *this);
    if (IsDisposed()) // by somebody who hears of its end
        return;
    LogNet::Trace("{0}.Connect", *this);
    // Asking again opens nothing; it only tells the connection that it is still wanted.
    if (IsConnected() || IsConnecting())
        return m_Conn->Keep();
    // Set before the attempt starts, so that a second Connect does not start another one, and
    // Leave can see that the connection never came up.
    m_NT->m_State = ConnState::Connecting;
    m_Conn->Connect();
}

void NetCaller::Disconnect(const std::string& reason)
{
    if (!m_Conn || IsDisconnected() || IsDisconnecting())
        return;
    m_Conn->Disconnect(reason);
    // The owner hears of it right here, without waiting for the network thread. What that thread
    // still reports of this attempt is dropped by PostOf.
    Leave(reason);
}

void NetCaller::Leave(const std::string& reason)
{
    // An end that was waiting to be told is covered by this one; left in place, it could be told
    // after the next connection is up.
    m_WhyClosed.reset();
    if (IsDisconnected() || IsDisconnecting())
        return;
    LogNet::Trace("{0}.Disconnect reason {1}", *this, reason);
    m_Calls.ConnectionEnded();
    // The exchange gives the state from before. Connecting means a failure: it is counted and
    // raises ConnectFailedCallback. Connected means a close and raises ConnectClosedCallback. A
    // Disconnect while the success is still in the queue therefore counts as a failure.
    if (m_NT->m_State.exchange(ConnState::Disconnecting) != ConnState::Connecting)
        return HandleConnectClosed(reason);
    m_Center.Stat().ConnFailed();
    HandleConnectFailed(reason);
}

void NetCaller::HandleConnectDone()
{
    LogNet::Trace("{0}.HandleConnectDone", *this);
    m_NT->m_State = ConnState::Connected;
    // The reference made here lasts until all handlers have run, so one of them may let the last
    // other reference go. The same holds for the other Handle methods below.
    Raise(ConnectDoneCallback, "ConnectDoneCallback", shared_from_this());
}

void NetCaller::HandleConnectFailed(const std::string& reason)
{
    LogNet::Trace("{0}.HandleConnectFailed reason {1}", *this, reason);
    m_NT->m_State = ConnState::Disconnected;
    Raise(ConnectFailedCallback, "ConnectFailedCallback", shared_from_this(), reason);
}

void NetCaller::HandleConnectClosed(const std::string& reason)
{
    LogNet::Trace("{0}.HandleConnectClosed reason {1}", *this, reason);
    m_NT->m_State = ConnState::Disconnected;
    Raise(ConnectClosedCallback, "ConnectClosedCallback", shared_from_this(), reason);
}

void NetCaller::HandleReceiveDone(MessageRef msg)
{
    LogNet::Trace("{0}.HandleReceiveDone msg {1}", *this, *msg);
    Raise(ReceiveDoneCallback, "ReceiveDoneCallback", shared_from_this(), msg);
}

void NetCaller::HandleCallBegin(MessageRef msg)
{
    LogNet::Trace("{0}.HandleCallBegin msg {1}", *this, *msg);
    Raise(CallBeginCallback, "CallBeginCallback", shared_from_this(), msg);
}

void NetCaller::HandleCallEnd(MessageRef msg)
{
    LogNet::Trace("{0}.HandleCallEnd msg {1}", *this, *msg);
    Raise(CallEndCallback, "CallEndCallback", shared_from_this(), msg);
}

void NetCaller::HandleCallTimelong(MessageRef msg)
{
    LogNet::Trace("{0}.HandleCallTimelong msg {1}", *this, *msg);
    Raise(CallTimelongCallback, "CallTimelongCallback", shared_from_this(), msg);
}

void NetCaller::HandleCallTimeout()
{
    LogNet::Trace("{0}.HandleCallTimeout", *this);
    Raise(CallTimeoutCallback, "CallTimeoutCallback", shared_from_this());
}

void NetCaller::ThrowIfDeleted() const
{
    if (IsDisposed())
        throw std::logic_error(ToString() + " is deleted: it makes no calls any more");
}

void NetCaller::UpdateNetworkCfgInfo(std::shared_ptr<NetworkCfgInfoDc> cfgInfo)
{
    m_Center.SetCfgInfo(std::move(cfgInfo));
}

std::shared_ptr<const NetworkReportDataDc> NetCaller::GetReportData()
{
    return m_Center.Stat().GetReportData();
}

namespace {
// Scripts name the class of the messages that a handler is for.
const std::type_info& PushClass(const tessel::ClassArgument& named)
{
    // Only these three can be named; LuaMatchPushEvent and the classes of calls end at the
    // exception.
    for (const auto* type : {&typeid(LuaPushEvent), &typeid(LuaSvrPushEvent), &typeid(LuaCliPushEvent)})
        if (tessel::Type::Of(*type) == tessel::Type::Find(named.m_Name))
            return *type;
    throw std::invalid_argument("no class of pushes: " + named.m_Name);
}

// Scripts have no tasks. Their call gets one of its own, and they ask this record whether it has ended.
struct ScriptCall {
    // m_Info is set only after the call has ended, so its presence is the sign. CallRes and RepMsg
    // are empty until then, and RepMsg stays empty when the call ended without a reply.
    bool IsDone() const { return m_Info != nullptr; }
    std::optional<CallResultType> CallRes() const { return m_Info ? std::optional(m_Info->CallRes) : std::nullopt; }
    std::shared_ptr<CCallReplyEvent> RepMsg() const { return m_Info ? m_Info->RepMsg : nullptr; }

    std::shared_ptr<NetCallInfo> m_Info;
};

// The parameters are values on purpose: the coroutine keeps copies of them, while references could
// dangle once it is suspended and CallForScript has returned.
tessel::Routine Await(std::shared_ptr<NetCaller> caller, std::shared_ptr<CCallRequestEvent> request, bool sync,
                      uint32_t timeout, std::shared_ptr<ScriptCall> call)
{
    co_await caller->Call(request, sync, timeout);
    // Read directly after the wait, while the task's data is still the record of this call.
    call->m_Info = std::any_cast<std::shared_ptr<NetCallInfo>>(TaskManager::Instance()->CurTask()->Data());
}

std::shared_ptr<ScriptCall> CallForScript(NetCaller& caller, std::shared_ptr<CCallRequestEvent> request, bool sync,
                                          uint32_t timeout)
{
    if (!request)
        throw std::invalid_argument("the request is missing");
    // Checked here and not in the task, so that the script gets the error from its own line.
    caller.ThrowIfDeleted();
    auto call = std::make_shared<ScriptCall>();
    // Without a task manager the script still gets a record, but nothing is sent and IsDone stays
    // false.
    if (TaskManager* tasks = TaskManager::Instance()) // none once the client ends
        tasks->StartTask(Await(caller.shared_from_this(), std::move(request), sync, timeout, call));
    return call;
}
} // namespace

void DescribeNetCaller()
{
    using T = NetCaller;
    using ConnState = NetCaller::ConnState;
    tessel::Describe<ConnState>("BaseUtil.NetCaller.ConnState")
        .Constant("Connecting", ConnState::Connecting)
        .Constant("Connected", ConnState::Connected)
        .Constant("Disconnecting", ConnState::Disconnecting)
        .Constant("Disconnected", ConnState::Disconnected);
    // The argument lists have to match the caller's events: the caller alone, with a reason, or
    // with a message.
    tessel::DescribeEvent<T::Ref>("BaseUtil.NetCaller.DelegateCaller");
    tessel::DescribeEvent<T::Ref, const std::string&>("BaseUtil.NetCaller.DelegateCallerReason");
    tessel::DescribeEvent<T::Ref, T::MessageRef>("BaseUtil.NetCaller.DelegateCallerMessage");
    tessel::Describe<ScriptCall>("BaseUtil.NetCaller.RunningCall")
        .Property("IsDone", &ScriptCall::IsDone)
        .Property("CallRes", &ScriptCall::CallRes)
        .Property("RepMsg", &ScriptCall::RepMsg);
    tessel::Describe<T, ADisposableObjectWithKey<std::string>>("BaseUtil.NetCaller")
        .New<std::string>()
        .Data("ConnectDoneCallback", &T::ConnectDoneCallback)
        .Data("ConnectFailedCallback", &T::ConnectFailedCallback)
        .Data("ConnectClosedCallback", &T::ConnectClosedCallback)
        .Data("ReceiveDoneCallback", &T::ReceiveDoneCallback)
        .Data("CallBeginCallback", &T::CallBeginCallback)
        .Data("CallEndCallback", &T::CallEndCallback)
        .Data("CallTimelongCallback", &T::CallTimelongCallback)
        .Data("CallTimeoutCallback", &T::CallTimeoutCallback)
        .Method("GetKey", &T::GetKey)
        .Method("Init", &T::Init)
        .Method("Reset", &T::Reset)
        .Method("SetLinkConn", &T::SetLinkConn)
        .Method("SetLink2Conn", &T::SetLink2Conn)
        .Method("SetPipe2Conn", &T::SetPipe2Conn)
        .Method("GetPipeProxyKey", &T::GetPipeProxyKey)
        .Method("GetConnInfo", &T::GetConnInfo)
        .Method("Connect", &T::Connect)
        .Method("Disconnect", &T::Disconnect)
        .Property("State", &T::State)
        .Method("IsConnected", &T::IsConnected)
        .Method("IsConnecting", &T::IsConnecting)
        .Method("IsDisconnected", &T::IsDisconnected)
        .Method("IsDisconnecting", &T::IsDisconnecting)
        .Method("Push", &T::Push)
        .Method("Alive", &T::Alive)
        .Method("HasAuth", &T::HasAuth)
        .Method("GainAuth", &T::GainAuth)
        .Method("LostAuth", &T::LostAuth)
        .Method("GetAvgDelay", &T::GetAvgDelay)
        .Method("LastSendElapsedTick", &T::LastSendElapsedTick)
        .Method("LastRecvElapsedTick", &T::LastRecvElapsedTick)
        .Method("Call", CallForScript)
        .Static(
            "PushHandlerDelegate", +[](T::PushHandlerDelegate handler) { return handler; })
        .Method("RetryCall", &T::RetryCall)
        .Property("CallRemaining", &T::CallRemaining)
        .Method("HasSyncCall", &T::HasSyncCall)
        .Method("IsCallTimelong", &T::IsCallTimelong)
        .Method("IsCallTimeout", &T::IsCallTimeout)
        .Method("ResetCallTimeout", &T::ResetCallTimeout)
        .Method("ResetCall", &T::ResetCall)
        .Method("IsCallRecovering", &T::IsCallRecovering)
        .Method("CallRecovering", &T::CallRecovering)
        .Method("CallRecovered", &T::CallRecovered)
        .Method(
            "RegisterPushHandler",
            +[](T& self, const tessel::ClassArgument& type, T::PushHandlerDelegate cb) {
                // The name is looked up on registering, so a wrong class fails here and not when a
                // push arrives.
                self.RegisterPushHandler(PushClass(type), std::move(cb));
            })
        .Method(
            "UnRegisterPushHandler",
            +[](T& self, const tessel::ClassArgument& type) { self.UnRegisterPushHandler(PushClass(type)); })
        .Method(
            "HasRegisterPushHandler",
            +[](T& self, const tessel::ClassArgument& type) { return self.HasRegisterPushHandler(PushClass(type)); })
        .Method("ClearPushHandlers", &T::ClearPushHandlers)
        .Method("UpdateNetworkCfgInfo", &T::UpdateNetworkCfgInfo)
        .Method("GetReportData", &T::GetReportData)
        .Method(
            "Update", +[](T& self, uint32_t curTick) { self.Update(curTick); });
}

} // namespace BaseUtil
