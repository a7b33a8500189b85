// The calls of a caller: from the task that waits, over the serial number, to the reply or another end.
#include "src/net/message/net_caller.h"

#include "engine/core/log.h"
#include "src/net/message/net_center.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <algorithm>

namespace BaseUtil {

tessel::Routine NetCaller::Call(std::shared_ptr<CCallRequestEvent> reqMsg, bool sync, uint32_t timeout)
{
    auto self = shared_from_this();
    LogNet::Trace("{0}.Call msg {1}, sync {2}, timeout {3}", *self, *reqMsg, sync, timeout);
    auto* manager = TaskManager::Instance();
    auto task = manager ? manager->CurTask() : nullptr;
    if (!task) {
        LogNet::Assert(false, [&] {
            return tessel::Format("{0}.Call not from coroutine, msg {1}, sync {2}, timeout {3}", self->ToString(),
                                  reqMsg->ToString(), sync, timeout);
        });
        co_return;
    }
    if (self->IsDisposed()) { // nobody would ever end the call
        auto call = std::make_shared<NetCallInfo>(reqMsg, task->Id(), sync, timeout);
        call->CallRes = CallResultType::CallReset;
        task->Data() = call;
        co_await tessel::NextFrame{}; // a task that tries for ever must not do so in one frame
        co_return;
    }
    self->SendCallRequest(reqMsg, task->Id(), sync, timeout);
    co_await task->Suspend();
    self->CallRecovered();
}

void NetCaller::SendCallRequest(std::shared_ptr<CCallRequestEvent> msg, int32_t id, bool sync, uint32_t timeout)
{
    LogNet::Trace("{0}.SendCallRequest msg {1}, id {2}, sync {3}, timeout {4}", *this, *msg, id, sync, timeout);
    auto call = std::make_shared<NetCallInfo>(msg, id, sync, timeout);
    call->Pack->serial = ++m_Serial;
    m_CallInfos.push_back(call);
    if (sync)
        HandleCallBegin(msg);
    if (call->CallRes == CallResultType::OtherErr) // else its begin has made somebody reset the calls
        m_NT->Send(call->Pack);
}

bool NetCaller::RetryCall(int32_t id)
{
    LogNet::Trace("{0}.RetryCall id {1}", *this, id);
    auto call = std::ranges::find(m_CallInfos, id, &NetCallInfo::Id);
    if (call == m_CallInfos.end())
        return false;
    m_NT->Send((*call)->Pack);
    return true;
}

bool NetCaller::HasSyncCall() const
{
    return std::ranges::any_of(m_CallInfos, &NetCallInfo::Sync);
}
bool NetCaller::IsCallTimelong() const
{
    return std::ranges::any_of(m_CallInfos, &NetCallInfo::Busy);
}

void NetCaller::Push(std::shared_ptr<CPushEvent> msg)
{
    if (!msg)
        throw std::invalid_argument(ToString() + ".Push needs a message"); // a script gets it as its error
    LogNet::Trace("{0}.Push msg {1}", *this, *msg);
    m_NT->Send(std::make_shared<SendPacket>(std::move(msg)));
}

void NetCaller::RegisterPushHandler(const std::type_info& type, PushHandlerDelegate cb)
{
    if (cb)
        m_PushHandlerMap[type] = std::move(cb);
    else
        m_PushHandlerMap.erase(type);
}

void NetCaller::Update(const tick_t& curTick)
{
    auto self = shared_from_this();
    HandleEvent();
    CheckCallTimeout(curTick);
}

void NetCaller::HandleEvent()
{
    m_NT->TakeReceived(m_Received);
    while (!IsDisposed() && !m_Received.empty() && !IsCallRecovering()) {
        const auto received = std::move(m_Received.front());
        m_Received.pop_front();
        try {
            Handle(received);
        } catch (...) { // of a push handler, say: the next messages and the time-outs do not wait for it
            tessel::Log::CurrentException(ToString());
        }
    }
    if (m_End && m_Received.empty())
        Leave(*std::exchange(m_End, std::nullopt));
}

void NetCaller::Handle(const NetCallerNT::Received& received)
{
    const auto& msg = received.m_Msg;
    LogNet::Trace("{0}.HandleEvent msg {1}", *this, *msg);
    if (msg->Reliable())
        HandleReceiveDone(msg);
    if (auto push = std::dynamic_pointer_cast<CPushEvent>(msg))
        HandlePush(push);
    else if (auto reply = std::dynamic_pointer_cast<CCallReplyEvent>(msg))
        HandleCallReply(reply, received);
    else
        LogNet::Error("{0}.HandleEvent msg {1}, invalid type", *this, *msg);
}

void NetCaller::HandlePush(const std::shared_ptr<CPushEvent>& msg)
{
    LogNet::Trace("{0}.HandlePush msg {1}", *this, *msg);
    const auto found = m_PushHandlerMap.find(typeid(*msg));
    const auto handler = found == m_PushHandlerMap.end() ? nullptr : found->second; // it may remove itself
    if (!handler) // also one whose object or script machine is gone
        return LogNet::Warning("{0}.HandlePush msg {1}, not find handler", *this, *msg);
    handler(msg);
}

void NetCaller::HandleCallReply(const std::shared_ptr<CCallReplyEvent>& msg, const NetCallerNT::Received& received)
{
    const uint32_t serial = received.m_Serial;
    LogNet::Trace("{0}.HandleCallReply msg {1}, serial {2}, remaining {3}", *this, *msg, serial, CallRemaining());
    auto found = std::ranges::find_if(m_CallInfos, [&](const auto& call) { return IsFor(*call, received); });
    if (found == m_CallInfos.end())
        return LogNet::Warning("{0}.HandleCallReply msg {1}, serial {2}, remaining {3}, not find callinfo", *this, *msg,
                               serial, CallRemaining());
    const auto call = *found;
    m_CallInfos.erase(found);
    call->CallRes = CallResultType::Normal;
    call->RepMsg = msg;
    EndCall(call);
}

void NetCaller::EndCall(const std::shared_ptr<NetCallInfo>& callInfo)
{
    LogNet::Trace("{0}.EndCall callinfo {1}", *this, *callInfo);
    if (callInfo->Sync)
        HandleCallEnd(callInfo->ReqMsg());
    HandleCallDone(callInfo);
}

void NetCaller::HandleCallDone(const std::shared_ptr<NetCallInfo>& callInfo)
{
    auto* manager = TaskManager::Instance();
    auto task = manager ? manager->FindTask(callInfo->Id) : nullptr;
    if (!task)
        return LogNet::Error("{0}.HandleCallDone callinfo {1}, not find task", *this, *callInfo);
    task->Data() = callInfo;
    task->Resume();
    CallRecovering();
    m_RecoveringTask = task;
}

bool NetCaller::IsCallRecovering()
{
    if (m_RecoveringTask && m_RecoveringTask->State() == Task::TaskState::Stop) // it will never run on
        CallRecovered();
    return m_IsCallRecovering;
}

void NetCaller::CallRecovering()
{
    LogNet::Trace("{0}.CallRecovering", *this);
    m_IsCallRecovering = true;
    m_RecoveringTask = nullptr;
}

void NetCaller::CallRecovered()
{
    LogNet::Trace("{0}.CallRecovered", *this);
    m_IsCallRecovering = false;
    m_RecoveringTask = nullptr;
}

bool NetCaller::IsFor(const NetCallInfo& callInfo, const NetCallerNT::Received& received) const
{
    return received.m_Serial == callInfo.Pack->serial && received.m_Resets == m_Resets &&
           dynamic_cast<const CCallReplyEvent*>(received.m_Msg.get());
}

void NetCaller::CheckCallTimeout(const tick_t& curTick)
{
    if (m_CallInfos.empty())
        return;
    const int64_t timelong = m_Center.CfgInfo()->max_wait_tick4_calltimelong;
    for (size_t i = 0; i < m_CallInfos.size() && !m_IsCallTimeout; ++i) {
        const auto call = m_CallInfos[i];
        const uint32_t elapsed = TimeHelper::Elapsed(curTick, call->Pack->FirstSendTick.load());
        const bool isOver = elapsed >= call->Timeout;
        const bool isLong = call->Sync && !call->Busy && elapsed >= timelong;
        if (!isOver && !isLong)
            continue;
        if (std::ranges::any_of(m_Received, [&](const auto& received) { return IsFor(*call, received); }))
            continue; // its reply is here, and waits to be handed out
        if (!isOver) {
            LogNet::Debug("{0}.CheckCallTimeout call timelong, callinfo {1}, first send elapsed tick {2}, max {3}",
                          *this, *call, elapsed, timelong);
            call->Busy = true;
            HandleCallTimelong(call->ReqMsg());
            if (i < m_CallInfos.size() && m_CallInfos[i] == call)
                continue;
            return; // the handler ended calls: the others are looked at in the next frame
        }
        LogNet::Debug("{0}.CheckCallTimeout call timeout, callinfo {1}, first send elapsed tick {2}", *this, *call,
                      elapsed);
        if (call->Sync) { // its owner decides; until then the clock stands still
            m_IsCallTimeout = true;
            return HandleCallTimeout();
        }
        m_CallInfos.erase(m_CallInfos.begin() + static_cast<ptrdiff_t>(i));
        call->CallRes = CallResultType::CallTimeout;
        return EndCall(call);
    }
}

void NetCaller::ResetCallTimeout()
{
    LogNet::Trace("{0}.ResetCallTimeout", *this);
    m_IsCallTimeout = false;
    for (const auto& call : m_CallInfos) {
        call->Pack->FirstSendTick = call->Pack->LastSendTick = tick_t(true);
        call->Busy = false;
    }
}

void NetCaller::ResetCall(CallResultType reason)
{
    LogNet::Trace("{0}.ResetCall reason {1}", *this, NameOf(reason));
    // All is new before the first one hears of it: it may call again at once.
    const auto ended = std::exchange(m_CallInfos, {});
    m_IsCallTimeout = false;
    m_SerialsBeginAnew = IsConnected() || IsConnecting();
    if (!m_SerialsBeginAnew)
        m_Serial = 0;
    m_NT->Reset(++m_Resets);
    for (const auto& call : ended) {
        call->CallRes = reason;
        EndCall(call);
    }
}

} // namespace BaseUtil
