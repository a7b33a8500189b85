// One question to a server, over a connection of its own that ends with the answer.
//
//   const auto answer = AskServer<CEventReplyZoneInfo>("ZoneInfo.Bulletin", address, request, 30'000);
//   co_await answer;
//   if (answer->m_Reply)
//       …
//   else
//       LogWrapper::LogError("no zones: " + answer->m_Reason);
//
// The name is the caller's key. Who asks under the same name takes the place of the question before, which ends with
// CallReset. A question whose answer nobody holds any more is given up.
#pragma once
#include "engine/core/routine.h"
#include "src/net/message/net_caller.h"

namespace BaseUtil {

class AServerAnswer : public tessel::Wait, public std::enable_shared_from_this<AServerAnswer> {
public:
    ~AServerAnswer() override;
    void Ask(const std::string& name, const NetAddrInfo& address, std::shared_ptr<CCallRequestEvent> request,
             uint32_t timeout); // once
    bool IsOver(float) override { return m_Result != CallResultType::OtherErr; }

    CallResultType m_Result = CallResultType::OtherErr; // until it is over
    std::string m_Reason;                               // why there is no reply

private:
    friend class OneCall;
    virtual bool Take(const std::shared_ptr<CCallReplyEvent>& reply) = 0; // false: it is of another kind

    std::shared_ptr<NetCaller> m_Caller;
};

template <class Reply>
class ServerAnswer : public AServerAnswer {
public:
    std::shared_ptr<Reply> m_Reply;

private:
    bool Take(const std::shared_ptr<CCallReplyEvent>& reply) override
    {
        m_Reply = std::dynamic_pointer_cast<Reply>(reply);
        return m_Reply != nullptr;
    }
};

template <class Reply>
std::shared_ptr<ServerAnswer<Reply>> AskServer(const std::string& name, const NetAddrInfo& address,
                                               std::shared_ptr<CCallRequestEvent> request,
                                               uint32_t timeout) // milliseconds
{
    auto answer = std::make_shared<ServerAnswer<Reply>>();
    answer->Ask(name, address, std::move(request), timeout);
    return answer;
}

} // namespace BaseUtil
