#include "src/net/message/ask_server.h"

#include "src/net/message/net_center.h"

namespace BaseUtil {

class OneCall : public NetCaller {
public:
    explicit OneCall(std::string key) : NetCaller(std::move(key), typeid(NetCaller)) {}

    void Begin(std::weak_ptr<AServerAnswer> answer, std::shared_ptr<CCallRequestEvent> request, uint32_t timeout)
    {
        m_Answer = std::move(answer);
        SendCallRequest(std::move(request), 0, false, timeout); // connects by itself
    }

protected:
    void HandleConnectDone() override
    {
        NetCaller::HandleConnectDone();
        GainAuth();
    }
    void HandleConnectFailed(const std::string& reason) override { End(CallResultType::ConnectFailed, reason); }
    void HandleConnectClosed(const std::string& reason) override { End(CallResultType::ConnectClosed, reason); }
    void HandleCallDone(const std::shared_ptr<NetCallInfo>& call) override
    {
        if (call->CallRes == CallResultType::CallTimeout)
            NetCenter::Instance()->Stat().CallTimeout();
        if (const auto answer = m_Answer.lock()) {
            answer->m_Result = call->CallRes;
            if (!call->IsNormal()) {
                answer->m_Reason = std::string(NameOf(call->CallRes)) + (m_End.empty() ? "" : ", " + m_End);
            } else if (!answer->Take(call->RepMsg)) {
                answer->m_Result = CallResultType::InvalidMessage;
                answer->m_Reason = "repMsg == null, another reply came: " + call->RepMsg->ToString();
            }
        }
        Disconnect("normal");
        Dispose();
    }

private:
    void End(CallResultType result, const std::string& reason)
    {
        m_End = reason;
        result == CallResultType::ConnectFailed ? NetCaller::HandleConnectFailed(reason)
                                                : NetCaller::HandleConnectClosed(reason);
        ResetCall(result);
    }

    std::weak_ptr<AServerAnswer> m_Answer;
    std::string m_End; // why the connection ended
};

AServerAnswer::~AServerAnswer()
{
    if (m_Caller)
        m_Caller->Dispose();
}

void AServerAnswer::Ask(const std::string& name, const NetAddrInfo& address, std::shared_ptr<CCallRequestEvent> request,
                        uint32_t timeout)
{
    NetCallCenter* callers = NetCallCenter::GetInstance();
    if (!callers) {
        m_Result = CallResultType::CallReset;
        m_Reason = "the client is ending";
        return;
    }
    callers->DelCaller(name, "asked anew");
    const auto caller = callers->AddCaller<OneCall>(name);
    m_Caller = caller;
    caller->SetLinkConn(address);
    caller->Begin(weak_from_this(), std::move(request), timeout);
}

} // namespace BaseUtil
