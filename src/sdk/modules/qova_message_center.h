// Where the SDK's answers cross from the adapter's threads to the main thread: one a frame, in the order they came.
//
// Three kinds do not wait: a page script's answer (303) goes to its observers at once, a crashing thread's question
// (701) is answered at once, and the account module reads the last wake-up login (109) whenever it likes.
#pragma once
#include "engine/scene/component.h"
#include "src/sdk/modules/account_records.h"

#include <deque>
#include <mutex>

namespace QOVA {

class QOVAMessageCenter : public tessel::Component {
public:
    static QOVAMessageCenter* Instance(); // made at the first question, on an object that survives scene changes
    void Init();                          // registers with the adapter

    // The adapter's answers, on any thread. The result goes back to the adapter.
    static std::string OnQOVAResult(int32_t methodId, const std::string& json);
    // Messages of the platform to this component, "method@&@json". The first comes as Base64; of the second, whatever
    // follows another "@&@" is dropped.
    void OnQOVAMessage(const std::string& result);
    void OnWakeLogin(const std::string& result);

    std::shared_ptr<QOVAAuthResult> GetWakeUpLoginRet(); // none when there was none
    void ClearWakeUpLoginRet();

    void OnFrame() override;
    void OnQuit() override;

private:
    struct RetArgsWrapper {
        int32_t MethodId;
        std::string RetJson;
    };
    static void ParseDelegate(const RetArgsWrapper& answer);

    inline static tessel::Ref<QOVAMessageCenter> s_Instance;
    inline static std::mutex s_QueueLock; // guards the next two
    inline static std::deque<RetArgsWrapper> s_ResultQueue;
    inline static std::string s_WakeUpLoginRet;
};

void DescribeMessageCenter();

} // namespace QOVA
