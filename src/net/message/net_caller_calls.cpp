// What a caller does with its calls, and with all that arrives.
#include "src/net/message/net_caller.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "src/net/message/net_center.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <algorithm>

namespace BaseUtil {

// Runs inside a coroutine task and takes that task's id as the call's id. HandleCallDone finds the
// task by it, puts the finished NetCallInfo in its Data and resumes it, so whoever awaits this
// reads the result from there.
tessel::Routine NetCaller::Call(std::shared_ptr<CCallRequestEvent> reqMsg, bool sync, uint32_t timeout)
{
    // The coroutine keeps this reference while it is suspended, so the caller still exists when
    // CallRecovered runs.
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
        // The result goes where HandleCallDone would have put it, so the waiting code reads a
        // refused call like any other.
        task->Data() = call;
        co_await tessel::NextFrame{}; // a task that tries for ever must not do so in one frame
        co_return;
    }
    self->SendCallRequest(reqMsg, task->Id(), sync, timeout);
    co_await task->Suspend();
    self->CallRecovered();
}

// The call is entered in m_Calls before its begin is announced, so a begin handler that resets the
// calls finds this one too and ends it. A call that is still open has the result OtherErr; with
// any other it has ended already, and nothing is sent.
void NetCaller::SendCallRequest(std::shared_ptr<CCallRequestEvent> msg, int32_t id, bool sync, uint32_t timeout)
{
    LogNet::Trace("{0}.SendCallRequest msg {1}, id {2}, sync {3}, timeout {4}", *this, *msg, id, sync, timeout);
    const auto call = m_Calls.Begin(msg, id, sync, timeout, Pipe() != nullptr);
    if (sync)
        HandleCallBegin(msg);
    if (call->CallRes == CallResultType::OtherErr) // else its begin has made somebody reset the calls
        m_NT->Send(call->Pack);
}

// Sends the same packet again, with the serial it has, so a reply to either sending fits the call.
// False means that no call with this id is under way; if several share the id, the first one found
// is sent.
bool NetCaller::RetryCall(int32_t id)
{
    LogNet::Trace("{0}.RetryCall id {1}", *this, id);
    const auto call = std::ranges::find(m_Calls.UnderWay(), id, &NetCallInfo::Id);
    if (call == m_Calls.UnderWay().end())
        return false;
    m_NT->Send((*call)->Pack);
    return true;
}

bool NetCaller::HasSyncCall() const
{
    return std::ranges::any_of(m_Calls.UnderWay(), &NetCallInfo::Sync);
}
bool NetCaller::IsCallTimelong() const
{
    return std::ranges::any_of(m_Calls.UnderWay(), &NetCallInfo::Busy);
}

void NetCaller::Push(std::shared_ptr<CPushEvent> msg)
{
    if (!msg)
        throw std::invalid_argument(ToString() + ".Push needs a message"); // a script gets it as its error
    LogNet::Trace("{0}.Push msg {1}", *this, *msg);
    if (IsDisposed())
        return LogNet::Warning("{0}.Push on a caller that is deleted, msg {1}", *this, *msg);
    m_NT->Send(std::make_shared<SendPacket>(std::move(msg)));
}

// One handler for each type: a second registration replaces the first, and an empty delegate
// removes it.
void NetCaller::RegisterPushHandler(const std::type_info& type, PushHandlerDelegate cb)
{
    if (cb)
        m_PushHandlerMap[type] = std::move(cb);
    else
        m_PushHandlerMap.erase(type);
}

void NetCaller::Update(const tick_t& curTick)
{
    // A handler may drop the last reference to this caller in the middle of the frame.
    auto self = shared_from_this();
    // Asked before the messages are taken: it ends with the last of them.
    const bool isBehind = CallRemaining() > 0 && m_Center.NTSync().IsBehind(curTick);
    m_Calls.NoteFrame(curTick, isBehind || (m_Conn && m_Conn->IsHeld()));
    HandleEvent();
    // No call is timed out in a frame that began behind, even if HandleEvent has just caught up.
    if (!isBehind)
        CheckCallTimeout(curTick);
}

// Hands out what has arrived, in order, until the time for this frame is used up; the rest stays
// in m_Received for the next frame. The time is looked at after each message, so one gets through
// even with a budget of 0. With 2 ms and messages that take 1.5 ms each, two are handled: 1.5 is
// below 2, 3 is not.
void NetCaller::HandleEvent()
{
    const LogNet::Scope lines(m_Lines);
    m_NT->TakeReceived(m_Received);
    const int64_t end = tessel::Clock::Nanoseconds() + m_Center.CallCenter().HandOutTime();
    bool hasTime = true;
    while (hasTime && !IsDisposed() && !m_Received.empty() && !IsCallRecovering()) {
        const auto received = std::move(m_Received.front());
        // Taken off the queue before it is handled, so a handler that throws or comes back in here
        // does not meet the same message again.
        m_Received.pop_front();
        m_NT->HandedOut(received);
        try {
            Handle(received);
        } catch (...) { // of a push handler, say: the next messages and the time-outs do not wait for it
            LogNet::CurrentException(ToString(), "HandleEvent");
        }
        hasTime = tessel::Clock::Nanoseconds() < end;
    }
    // The closing waits until all that arrived before it is handed out, so a reply in the queue
    // still ends its call normally. The reason is cleared before Leave runs, so one closing is
    // told once.
    if (m_WhyClosed && m_Received.empty())
        Leave(*std::exchange(m_WhyClosed, std::nullopt));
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
    // The lookup goes by the message's exact class: a handler registered for a base class does not
    // get messages of a derived one.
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
    // The reset count goes along with the serial, so that a reply from before a reset is not taken
    // for that of a newer call.
    const auto call = m_Calls.TakeReply(serial, received.m_Resets, msg);
    if (!call)
        return LogNet::Warning("{0}.HandleCallReply msg {1}, serial {2}, remaining {3}, not find callinfo", *this, *msg,
                               serial, CallRemaining());
    EndCall(call);
}

// For a synchronous call the end of the waiting is told first, then the result. Meanwhile m_Ending
// holds the call: if HandleCallEnd leads to ResetCall, that takes it out and reports it, and the
// empty m_Ending found here keeps it from being reported twice. The former value is put back
// because ends can nest.
void NetCaller::EndCall(const std::shared_ptr<NetCallInfo>& callInfo)
{
    LogNet::Trace("{0}.EndCall callinfo {1}", *this, *callInfo);
    if (callInfo->Sync) {
        const auto outer = std::exchange(m_Ending, callInfo);
        HandleCallEnd(callInfo->ReqMsg());
        if (!std::exchange(m_Ending, outer)) // it has reset or deleted us, and who waits was told then
            return;
    }
    HandleCallDone(callInfo);
}

void NetCaller::HandleCallDone(const std::shared_ptr<NetCallInfo>& callInfo)
{
    auto* manager = TaskManager::Instance();
    auto task = manager ? manager->FindTask(callInfo->Id) : nullptr;
    if (!task)
        return LogNet::Error("{0}.HandleCallDone callinfo {1}, not find task", *this, *callInfo);
    // The result has to be in place before the task runs on, as that is where it looks.
    task->Data() = callInfo;
    task->Resume();
    CallRecovering();
    // Must follow CallRecovering, which clears this field. It lets IsCallRecovering notice a task
    // that was stopped before it got to CallRecovered.
    m_RecoveringTask = task;
}

// More than a question: it also lifts the block when the resumed task has stopped. Otherwise
// HandleEvent would hand out nothing more.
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

// True if the reply is here but not yet handed out, as happens when a frame's time runs out.
// CheckCallTimeout passes this on to TakeLate, so lateness is judged with the queue in view.
bool NetCaller::HasReceivedReply(const NetCallInfo& callInfo) const
{
    return std::ranges::any_of(m_Received, [&](const auto& received) {
        return received.m_Serial == callInfo.Pack->serial && received.m_Resets == m_Calls.Resets() &&
               dynamic_cast<const CCallReplyEvent*>(received.m_Msg.get());
    });
}

void NetCaller::CheckCallTimeout(const tick_t& curTick)
{
    if (m_Calls.UnderWay().empty())
        return;
    const int64_t timelong = m_Center.CfgInfo()->max_wait_tick4_calltimelong;
    const auto hasReply = std::bind_front(&NetCaller::HasReceivedReply, this);
    // The handlers begin and end calls as they like; so many times is enough for all that are there now.
    for (size_t left = m_Calls.UnderWay().size(); left > 0; --left) {
        // A call that takes long is told and the loop goes on; the other outcomes leave it. With
        // three calls under way there are at most three rounds, even if the handlers begin new
        // ones.
        const auto [late, call] = m_Calls.TakeLate(curTick, timelong, hasReply);
        if (late == NetCalls::Late::Nothing)
            return;
        const uint32_t elapsed = TimeHelper::Elapsed(curTick, call->Pack->FirstSendTick.load());
        if (late == NetCalls::Late::TakesLong) {
            LogNet::Debug("{0}.CheckCallTimeout call timelong, callinfo {1}, first send elapsed tick {2}, max {3}",
                          *this, *call, elapsed, timelong);
            HandleCallTimelong(call->ReqMsg());
            continue;
        }
        LogNet::Debug("{0}.CheckCallTimeout call timeout, callinfo {1}, first send elapsed tick {2}", *this, *call,
                      elapsed);
        if (call->Pack->SendTimes == 0 && IsConnected())
            tessel::Log::Once(tessel::LogKind::Warning,
                              ToString() + ": a call has timed out that was never sent. What is asked before the "
                                           "connection is up waits for GainAuth: call it in HandleConnectDone, "
                                           "before any login, and LostAuth in HandleConnectClosed, without which the "
                                           "next GainAuth does nothing");
        if (late == NetCalls::Late::Ended)
            return EndCall(call); // one a frame
        // Here the late call has not ended. The handler may itself call ResetCall or
        // ResetCallTimeout, so the state is asked again before the warning.
        HandleCallTimeout();
        if (IsCallTimeout())
            LogNet::Warning(
                "{0}: a synchronous call is over its time. No other call times out until its reply comes, or "
                "until ResetCall or ResetCallTimeout: {1}",
                *this, *call);
        return;
    }
}

void NetCaller::ResetCallTimeout()
{
    LogNet::Trace("{0}.ResetCallTimeout", *this);
    m_Calls.ResetTimeout();
}

// Ends all calls with the given reason. They wait in the member m_Ended, not in a local list, so a
// reset from within a callback goes on with those that are left, and the outer loop then finds
// nothing more to do.
void NetCaller::ResetCall(CallResultType reason)
{
    const auto self = shared_from_this(); // a callback may let the last reference go
    LogNet::Trace("{0}.ResetCall reason {1}", *this, NameOf(reason));
    // All is new before the first one hears of it: it may call again at once.
    std::ranges::move(m_Calls.Reset(reason, IsConnected() || IsConnecting()), std::back_inserter(m_Ended));
    m_NT->Reset(m_Calls.Resets());
    // A call whose HandleCallEnd is running right now has its result already, so it keeps that one
    // instead of the reason, and is told before the others.
    if (const auto call = std::exchange(m_Ending, nullptr))
        HandleCallDone(call);
    while (!m_Ended.empty()) { // the first one's end may reset or delete us, and nobody hears of the others later
        const auto call = m_Ended.front();
        m_Ended.pop_front();
        EndCall(call);
    }
}

} // namespace BaseUtil
