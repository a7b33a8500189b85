// The calls of a caller that are under way: their serial numbers, resets and time-outs. It knows no network and no
// task: its owner sends the requests, and tells those who wait how their call has ended.
#pragma once
#include "src/net/message/net_call_info.h"

#include <functional>
#include <vector>

namespace BaseUtil {

class NetCalls {
public:
    using Call = std::shared_ptr<NetCallInfo>;

    // A pipe's link goes on when its caller ends, and still brings the replies that he waited for. So no call over any
    // pipe has the number of another one.
    Call Begin(std::shared_ptr<CCallRequestEvent> request, int32_t id, bool sync, uint32_t timeout,
               bool isOverPipe = false);
    const std::vector<Call>& UnderWay() const { return m_Calls; } // oldest first

    // A reply ends its call, which is the answer; none: nobody waits for it. `resets`: how many there had been when it
    // came. A reply from before the last one belongs to nobody.
    Call TakeReply(uint32_t serial, uint32_t resets, std::shared_ptr<CCallReplyEvent> reply);

    // Ends all calls. While the connection lasts the serials go on: replies to the old ones may still come over it.
    std::vector<Call> Reset(CallResultType reason, bool isConnected);
    uint32_t Resets() const { return m_Resets; }
    void ConnectionEnded();

    // Once a frame, before TakeLate. `isHeld`: not all that the server has sent is read. After that, and after a
    // standstill, a late call gets more time once.
    void NoteFrame(const tick_t& now, bool isHeld);

    // What time does to the calls, one thing after the other, until nothing is left.
    enum class Late {
        Nothing,
        TakesLong,     // a synchronous call; said once
        NeedsDecision, // a synchronous call is over its time and goes on; nothing else is late until it ends, or until
                       // ResetTimeout
        Ended,         // any other one
    };
    using HasReply = std::function<bool(const NetCallInfo&)>; // it is here and waits to be taken: not late
    std::pair<Late, Call> TakeLate(const tick_t& now, int64_t longTime, const HasReply& hasReply);
    bool NeedsDecision() const { return m_Undecided != nullptr; }
    void ResetTimeout(); // every call's time begins again

private:
    void End(const Call& call, CallResultType result);

    std::vector<Call> m_Calls;
    inline static uint32_t s_PipeSerial = 0; // of the last call over a pipe
    uint32_t m_Serial = 0;                   // of our last call
    uint32_t m_Resets = 0;
    bool m_SerialsBeginAnew = false; // with the next connection
    Call m_Undecided;                // over its time
    tick_t m_LastFrame{true};        // at first, our beginning
    tick_t m_HeldTick;               // when we last stood still, or lay behind the server
    uint32_t m_MoreTime = 0;         // that a late call gets for it, milliseconds; at most its whole time anew
};

} // namespace BaseUtil
