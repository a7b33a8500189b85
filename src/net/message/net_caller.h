// One end of a conversation with a server: it owns the connection, calls the server from tasks, and hands out what the
// server sends by itself. Made by the call center, used on the main thread.
//
//   auto caller = NetCenter::Instance()->CallCenter().AddCaller<NetCaller>("VersionService.bulletin");
//   caller->Init();
//   caller->ConnectDoneCallback.Add([](const std::shared_ptr<NetCaller>& it) { it->GainAuth(); });
//   caller->SetLinkConn({host, port});
//   co_await caller->Call(request, true, 8000);             // connects by itself
//   auto call = std::any_cast<std::shared_ptr<NetCallInfo>>(TaskManager::Instance()->CurTask()->Data());
//
// Who has one question only lets AskServer do all this (ask_server.h).
//
// When the connection has closed, the owner calls LostAuth, and ResetCall too unless the server goes on with the old
// message numbers. Else nothing that is said over the next connection gets an answer.
//
// What arrives is dealt with in order: nothing is handed out between a reply and the next step of the task that waited
// for it. Every callback may disconnect, reset, call again or delete the caller.
#pragma once
#include "src/base/tasks/task_manager.h"
#include "src/net/message/net_caller_nt.h"
#include "src/net/message/net_calls.h"
#include "src/net/transport/connections/net_token.h"

#include <typeindex>
#include <unordered_map>

namespace BaseUtil {

class NetCenter;
class NetConnectionLink;
class NetConnectionPipe;
struct NetworkReportDataDc;

class NetCaller : public ADisposableObjectWithKey<std::string>, public std::enable_shared_from_this<NetCaller> {
public:
    using ConnState = NetConnection::ConnState;
    using PushHandlerDelegate = tessel::Delegate<void(const std::shared_ptr<CPushEvent>&)>;
    using Ref = const std::shared_ptr<NetCaller>&;
    using MessageRef = const std::shared_ptr<NetMessage>&;

    explicit NetCaller(std::string key) : NetCaller(std::move(key), typeid(NetCaller)) {}
    ~NetCaller() override;
    const std::string& GetKey() const { return Key(); }

    virtual void Init(); // before use, and before each use anew
    // Ends the calls, then the connection, and forgets the push handlers. What has arrived is still handed out.
    virtual void Reset(const std::string& reason);
    void Dispose() override;

    // What happened. The state is already the new one.
    tessel::Event<Ref> ConnectDoneCallback;
    tessel::Event<Ref, const std::string&> ConnectFailedCallback, ConnectClosedCallback;     // never came up; was up
    tessel::Event<Ref, MessageRef> ReceiveDoneCallback;                                      // every reliable message
    tessel::Event<Ref, MessageRef> CallBeginCallback, CallEndCallback, CallTimelongCallback; // of synchronous calls
    tessel::Event<Ref> CallTimeoutCallback; // the call goes on, until ResetCall or ResetCallTimeout

    // The connection: a direct link, or a pipe to a service that rides on the link of another caller. False: nothing
    // changed. Nothing connects before the first message or Connect.
    bool SetLinkConn(const NetAddrInfo& desAddr) { return SetLink2Conn(desAddr, std::make_shared<NetToken>()); }
    bool SetLink2Conn(const NetAddrInfo& desAddr, const std::shared_ptr<NetToken>& srcToken);
    bool SetPipe2Conn(const NetToken& desToken, const std::string& proxyKey);
    const std::string& GetPipeProxyKey() const { return m_PipeProxyKey; }
    std::string GetConnInfo() const;
    void Connect();
    void Disconnect(const std::string& reason);
    ConnState State() const { return m_NT->m_State; }
    bool IsConnecting() const { return State() == ConnState::Connecting; }
    bool IsConnected() const { return State() == ConnState::Connected; }
    bool IsDisconnecting() const { return State() == ConnState::Disconnecting; }
    bool IsDisconnected() const { return State() == ConnState::Disconnected; }

    // One way. Any thread.
    void Push(std::shared_ptr<CPushEvent> msg);
    void Alive() { m_NT->Alive(); }
    // Call it as soon as the connection is up, before any login: what was asked earlier waits for it. Whatever the
    // server has not acknowledged goes out again, and signs of life begin.
    void GainAuth() { m_NT->GainAuth(); }
    void LostAuth() { m_NT->LostAuth(); }
    bool HasAuth() const { return m_NT->HasAuth(); }
    float GetAvgDelay() const { return m_NT->GetAvgDelay(); }
    uint32_t LastSendElapsedTick() const { return TimeHelper::Elapsed(m_NT->LastSendTick()); }
    uint32_t LastRecvElapsedTick() const { return TimeHelper::Elapsed(m_NT->LastRecvTick()); }

    // To be awaited by a task; then its Data() is the finished NetCallInfo.
    tessel::Routine Call(std::shared_ptr<CCallRequestEvent> reqMsg, bool sync, uint32_t timeout);
    void ThrowIfDeleted() const; // for scripts: nobody would answer their call
    bool RetryCall(int32_t id);  // sends the request again
    int32_t CallRemaining() const { return static_cast<int32_t>(m_Calls.UnderWay().size()); }
    bool HasSyncCall() const;
    bool IsCallTimelong() const;
    bool IsCallTimeout() const { return m_Calls.NeedsDecision(); }
    void ResetCallTimeout(); // every call's time begins again
    // Ends every call. Message numbers begin anew, which a server takes from a new connection only.
    void ResetCall(CallResultType reason);
    bool IsCallRecovering(); // a task has its reply and did not run yet
    void CallRecovering();
    void CallRecovered();

    // One handler for each class; one for a base class does not count.
    void RegisterPushHandler(const std::type_info& type, PushHandlerDelegate cb); // none removes it
    void UnRegisterPushHandler(const std::type_info& type) { m_PushHandlerMap.erase(type); }
    bool HasRegisterPushHandler(const std::type_info& type) const { return m_PushHandlerMap.contains(type); }
    void ClearPushHandlers() { m_PushHandlerMap.clear(); }

    void UpdateNetworkCfgInfo(std::shared_ptr<NetworkCfgInfoDc> cfgInfo); // for everybody
    std::shared_ptr<const NetworkReportDataDc> GetReportData();

    // Each frame. A flood of messages is handed out over many frames: the player's picture goes on.
    virtual void Update(const tick_t& curTick);
    bool HasReceived() const { return m_NT->IsWaiting(); } // something that is not handed out yet

protected:
    NetCaller(std::string key, const std::type_info& type); // the derived class, for the log lines of both threads
    void Install(std::shared_ptr<NetConnection> conn);      // in place of the one that is there; or none
    void SendCallRequest(std::shared_ptr<CCallRequestEvent> msg, int32_t id, bool sync, uint32_t timeout);

    // Callers of scripts replace these.
    virtual void HandleCallDone(const std::shared_ptr<NetCallInfo>& callInfo); // resumes the task
    virtual void HandleConnectDone();
    virtual void HandleConnectFailed(const std::string& reason);
    virtual void HandleConnectClosed(const std::string& reason);
    virtual void HandleReceiveDone(MessageRef msg);
    virtual void HandleCallBegin(MessageRef msg);
    virtual void HandleCallEnd(MessageRef msg);
    virtual void HandleCallTimelong(MessageRef msg);
    virtual void HandleCallTimeout();

private:
    struct MainThreadPost;

    std::shared_ptr<NetConnectionLink> Link() const; // none when there is a pipe, or nothing
    std::shared_ptr<NetConnectionPipe> Pipe() const; // none when there is a link, or nothing
    void Leave(const std::string& reason);
    void HandleEvent();
    void Handle(const NetCallerNT::Received& received);
    void HandlePush(const std::shared_ptr<CPushEvent>& msg);
    void HandleCallReply(const std::shared_ptr<CCallReplyEvent>& msg, const NetCallerNT::Received& received);
    void EndCall(const std::shared_ptr<NetCallInfo>& callInfo);
    void CheckCallTimeout(const tick_t& curTick);
    bool HasReceivedReply(const NetCallInfo& callInfo) const;

    NetCenter& m_Center;
    const std::shared_ptr<NetCallerNT> m_NT;
    std::shared_ptr<NetConnection> m_Conn;
    std::string m_PipeProxyKey;

    LogNet::Few m_Lines; // of this connection
    std::deque<NetCallerNT::Received> m_Received;
    std::optional<std::string> m_WhyClosed; // the connection: told when all that came before is handed out
    std::unordered_map<std::type_index, PushHandlerDelegate> m_PushHandlerMap;
    NetCalls m_Calls;
    std::deque<NetCalls::Call> m_Ended; // by a reset; those who wait are yet to hear of it
    NetCalls::Call m_Ending;            // its end is being told, and who waits is yet to hear of it
    bool m_IsCallRecovering = false;
    std::shared_ptr<Task> m_RecoveringTask; // none when a script is recovering
};

void DescribeNetCaller();

} // namespace BaseUtil
