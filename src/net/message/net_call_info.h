// One remote call: the request, who waits for it, and how it ended.
#pragma once
#include "src/base/tasks/call_result_type.h"
#include "src/net/message/event_packet.h"

namespace BaseUtil {

std::string_view NameOf(CallResultType result);

class NetCallInfo {
public:
    NetCallInfo(std::shared_ptr<CCallRequestEvent> reqMsg, int32_t id, bool sync, uint32_t timeout)
        : Pack(std::make_shared<SendPacket>(reqMsg)), Id(id), Sync(sync), Timeout(timeout), m_ReqMsg(std::move(reqMsg))
    {
    }

    const std::shared_ptr<CCallRequestEvent>& ReqMsg() const { return m_ReqMsg; }
    bool IsNormal() const { return CallRes == CallResultType::Normal; }
    std::string ToString() const;

    const std::shared_ptr<SendPacket> Pack; // its serial finds the reply; the call's clock began at its FirstSendTick
    const int32_t Id;                       // of the waiting task; scripts choose their own
    const bool Sync;          // the player waits: its owner hears of it, and decides when it takes too long
    const uint32_t Timeout;   // milliseconds
    bool Busy = false;        // its owner has been told that it takes long
    bool HadMoreTime = false; // its time was over while we lay behind
    std::shared_ptr<CCallReplyEvent> RepMsg;
    CallResultType CallRes = CallResultType::OtherErr; // until it ends

private:
    const std::shared_ptr<CCallRequestEvent> m_ReqMsg;
};

void DescribeCallResults();

} // namespace BaseUtil
