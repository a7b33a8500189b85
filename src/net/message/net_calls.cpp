/*
 * Keeps the calls that wait for a reply, oldest first, and settles how each one leaves the list:
 * by its reply, by running out of time, or all at once by a reset. Begin numbers a call, TakeReply
 * finds it again by that number, and TakeLate reports one late call at a time, so its caller
 * repeats it until Nothing comes back. NoteFrame must run before it, as it sets the extra time
 * that TakeLate grants.
 */
#include "src/net/message/net_calls.h"

#include <algorithm>

namespace BaseUtil {

constexpr uint32_t kCatchUp = 1000; // milliseconds

NetCalls::Call NetCalls::Begin(std::shared_ptr<CCallRequestEvent> request, int32_t id, bool sync, uint32_t timeout,
                               bool isOverPipe)
{
    const auto call = std::make_shared<NetCallInfo>(std::move(request), id, sync, timeout);
    // With m_Serial at 2 and s_PipeSerial at 7, a pipe call gets max(3, 8) = 8 and moves both
    // counters there.
    ++m_Serial;
    if (isOverPipe)
        m_Serial = s_PipeSerial = std::max(m_Serial, s_PipeSerial + 1);
    call->Pack->serial = m_Serial;
    m_Calls.push_back(call);
    return call;
}

void NetCalls::End(const Call& call, CallResultType result)
{
    std::erase(m_Calls, call);
    call->CallRes = result;
    if (call == m_Undecided)
        m_Undecided = nullptr;
}

NetCalls::Call NetCalls::TakeReply(uint32_t serial, uint32_t resets, std::shared_ptr<CCallReplyEvent> reply)
{
    const auto found = std::ranges::find(m_Calls, serial, [](const Call& call) { return call->Pack->serial; });
    if (found == m_Calls.end() || resets != m_Resets)
        return nullptr;
    // A copy, since End erases the list's own pointer and goes on using its argument.
    const Call call = *found;
    End(call, CallResultType::Normal);
    call->RepMsg = std::move(reply);
    return call;
}

std::vector<NetCalls::Call> NetCalls::Reset(CallResultType reason, bool isConnected)
{
    auto ended = std::exchange(m_Calls, {});
    for (const Call& call : ended)
        call->CallRes = reason;
    m_Undecided = nullptr;
    m_SerialsBeginAnew = isConnected;
    if (!isConnected)
        m_Serial = 0;
    ++m_Resets;
    return ended;
}

void NetCalls::ConnectionEnded()
{
    // The flag is spent even if newer calls are under way; their numbers then stay taken and the
    // count goes on.
    if (std::exchange(m_SerialsBeginAnew, false) && m_Calls.empty())
        m_Serial = 0;
}

void NetCalls::NoteFrame(const tick_t& now, bool isHeld)
{
    // While the player was in another application, nobody called GainAuth: what he had asked leaves only now. A call
    // gets that time back, and no more: a frame may take long, too.
    const tick_t last = std::exchange(m_LastFrame, now);
    const uint32_t standstill = TimeHelper::Elapsed(now, last);
    if (!isHeld && standstill <= kCatchUp)
        return;
    // The first frames after a sleep may take long, too, and shorten nothing.
    const bool isNext = m_HeldTick.Enable() && TimeHelper::Elapsed(last, m_HeldTick) < kCatchUp;
    // UINT32_MAX gives a late call its whole time back. After a standstill of 30000 ms, a next
    // frame of 1500 ms keeps the 30000.
    m_MoreTime = isHeld ? UINT32_MAX : std::max(standstill, isNext ? m_MoreTime : 0);
    m_HeldTick = now;
}

std::pair<NetCalls::Late, NetCalls::Call> NetCalls::TakeLate(const tick_t& now, int64_t longTime,
                                                             const HasReply& hasReply)
{
    if (m_Undecided)
        return {};
    // What has piled up in the sockets meanwhile comes soon after.
    const uint32_t moreTime = m_HeldTick.Enable() && TimeHelper::Elapsed(now, m_HeldTick) < kCatchUp ? m_MoreTime : 0;
    for (const Call& call : m_Calls) {
        const uint32_t elapsed = TimeHelper::Elapsed(now, call->Pack->FirstSendTick.load());
        const bool isOver = elapsed >= call->Timeout;
        const bool isLong = call->Sync && !call->Busy && elapsed >= longTime;
        if ((!isOver && !isLong) || hasReply(*call))
            continue;
        if (isOver && moreTime > 0 && !std::exchange(call->HadMoreTime, true)) {
            // With 30400 ms elapsed and 30000 to give back, the call now counts as 400 ms old.
            // HadMoreTime keeps this from happening twice before a ResetTimeout.
            call->Pack->FirstSendTick = tick_t(now.Tick() - elapsed + std::min(elapsed, moreTime));
            continue;
        }
        const Call late = call; // it may leave the list
        if (!isOver) {
            late->Busy = true;
            return {Late::TakesLong, late};
        }
        if (late->Sync) {
            // It stays in m_Calls, so a reply can still end it.
            m_Undecided = late;
            return {Late::NeedsDecision, late};
        }
        // End changes the list being walked, so the loop must be left at once.
        End(late, CallResultType::CallTimeout);
        return {Late::Ended, late};
    }
    return {};
}

void NetCalls::ResetTimeout()
{
    m_Undecided = nullptr;
    for (const Call& call : m_Calls) {
        call->Pack->FirstSendTick = call->Pack->LastSendTick = tick_t(true);
        call->Busy = call->HadMoreTime = false;
    }
}

} // namespace BaseUtil
