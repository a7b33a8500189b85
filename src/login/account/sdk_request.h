// A request to the SDK or the account portal, until its answer comes or its time ends:
//
//   const SignInAnswer answer = co_await AuthHelper::ManualAuth(channel);
//
// Without an answer in time that is an empty one. One that comes later is kept, though nobody waits any more.
//
// The SDK answers everybody who has asked it, also the scripts, and speaks up by itself: only what answers a request
// ends it.
#pragma once
#include "engine/core/routine.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/time/time_helper.h"
#include "src/sdk/adapter/qova_codes.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

template <class T>
class SdkRequest : public tessel::Wait {
public:
    using Methods = std::vector<QOVA::QOVAMethodID>;

    SdkRequest(std::string name, Methods answers, int64_t seconds)
        : m_Name(std::move(name)), m_Answers(std::move(answers)), m_Seconds(seconds)
    {
    }

    bool IsAnsweredBy(int32_t methodId) const // an answer that does not name its method may be any
    {
        const auto method = QOVA::QOVAMethodID(methodId);
        return method == QOVA::QOVAMethodID::METHODID_UNDEFINE || std::ranges::count(m_Answers, method) > 0;
    }
    void Take(T answer) // the first one counts
    {
        if (!m_Answer)
            m_Answer = std::move(answer);
    }
    bool IsAnswered() const { return m_Answer.has_value(); }

    bool IsOver(float) override { return m_Answer || BaseUtil::TimeHelper::NowSeconds() - m_Start > m_Seconds; }
    T Answer() const
    {
        if (!m_Answer)
            LogWrapper::LogError("[VORSK-QOVA] " + m_Name + ": net error/time out");
        return m_Answer.value_or(T());
    }

private:
    const std::string m_Name;
    const Methods m_Answers;
    const int64_t m_Seconds, m_Start = BaseUtil::TimeHelper::NowSeconds();
    std::optional<T> m_Answer;
};
