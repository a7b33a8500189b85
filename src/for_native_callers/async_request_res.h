// The result of an asynchronous request: whether it arrived, and what the answer says.
#pragma once
#include "src/base/tasks/call_result_type.h"

#include <cstdint>

class AsyncRequestRes {
public:
    CallResultType NetErr() const { return m_net_err; }
    void SetNetErr(CallResultType error) { m_net_err = error; }
    int32_t Result() const { return m_result; }
    void SetResult(int32_t result) { m_result = result; }

    bool Succ() const { return m_net_err == CallResultType::Normal && m_result == 0; }
    void SetSucc(bool succeeded) // a failure keeps the reason it has
    {
        if (succeeded || m_net_err == CallResultType::Normal)
            m_net_err = succeeded ? CallResultType::Normal : CallResultType::OtherErr;
        if (succeeded || m_result == 0)
            m_result = succeeded ? 0 : -1;
    }

private:
    CallResultType m_net_err = CallResultType::OtherErr;
    int32_t m_result = -1;
};
