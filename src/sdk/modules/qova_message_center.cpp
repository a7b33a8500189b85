/*
 * Takes the adapter's answers, from its C callback or from platform messages, and brings them to
 * the event lists and handlers of the modules. Both ways meet in OnQOVAResult, which deals with a
 * few ids on the spot and queues the rest; OnFrame then takes one from the queue and ParseDelegate
 * looks up its receiver in kRoutes. The queue and the saved wake-up login are static and shared
 * between threads under s_QueueLock. Init opens the gate for the callback before it registers it,
 * and OnQuit closes the gate before the adapter is shut down.
 */
#include "src/sdk/modules/qova_message_center.h"

#include "engine/core/type.h"
#include "engine/data/digest.h"
#include "engine/data/text.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/sdk/modules/qova_analytics.h"
#include "src/sdk/modules/qova_auth.h"
#include "src/sdk/modules/qova_compliance.h"
#include "src/sdk/modules/qova_customer.h"
#include "src/sdk/modules/qova_friend.h"
#include "src/sdk/modules/qova_notice.h"
#include "src/sdk/modules/qova_push.h"
#include "src/sdk/modules/qova_sdk.h"
#include "src/sdk/modules/qova_services.h"
#include "src/sdk/modules/qova_tools.h"
#include "src/sdk/modules/qova_web_view.h"

#include <cstring>

namespace QOVA {

namespace {

constexpr std::string_view kSeparator = "@&@";
// Atomic because OnAdapterResult reads it on the adapter's threads while Init and OnQuit write it.
std::atomic<bool> s_Open{false}; // after the end, late answers find nothing any more

void LogLost(const std::exception_ptr& error)
{
    QOVALog::LogError(tessel::TextOf(error) + "   \n" + tessel::TracebackOf(error));
}

// Called from the adapter's C code: no exception may leave it. The text belongs to the adapter.
char* OnAdapterResult(int32_t methodId, const char* json)
{
    // Declared outside the try block so that it still exists after a throw. A closed gate or an
    // exception thus gives the adapter an allocated empty string, just as a queued answer does.
    std::string answer;
    try {
        if (s_Open)
            answer = QOVAMessageCenter::OnQOVAResult(methodId, json ? json : "");
    } catch (...) {
        LogLost(std::current_exception());
    }
    // The copy is needed because answer dies on return. It comes from malloc, so its owner has to
    // release it with free.
    return ::strdup(answer.c_str());
}

// Which module hears of which answers. Ids that stand nowhere are dropped.
using Route = void (*)(const std::string& json, int32_t methodId);
// Makes a plain function out of an event list, since a Route is a bare function pointer and cannot
// carry the list along. The id is dropped, so observers get only what the JSON says.
template <auto& Events>
void To(const std::string& json, int32_t)
{
    Events.Answer(json);
}
template <void (*Handler)(const std::string&)>
void Through(const std::string& json, int32_t)
{
    Handler(json);
}
// Both ends belong to the range; a single id has the same number twice.
struct Range {
    int32_t m_First, m_Last;
    Route m_Route;
};
// OnAccountResult already has the signature of a Route and so receives the id too, which the
// functions made by Through and To leave out.
constexpr Route kAuth = Through<QOVAAuth::OnAuthResult>, kAuthBase = To<QOVAAuth::AuthBaseResultEvents>,
                kAccount = QOVAAuth::OnAccountResult;
// The ranges do not overlap, so their order has no effect; keep it so, because the first match
// wins. For example, 110 falls in {109, 111} and goes to the AuthBaseResultEvents list, while 113
// and 917 lie in gaps and reach nobody.
constexpr Range kRoutes[] = {
    {101, 106, kAuth},
    {108, 108, kAuth},
    {124, 124, kAuth},
    {128, 129, kAuth},
    {138, 138, kAuth},
    {140, 140, kAuth},
    {144, 145, kAuth},
    {149, 149, kAuth},
    {154, 154, kAuth},
    {160, 164, kAuth},
    {167, 167, kAuth},
    {107, 107, kAuthBase},
    {109, 111, kAuthBase},
    {132, 132, kAuthBase},
    {137, 137, kAuthBase},
    {139, 139, kAuthBase},
    {141, 141, kAuthBase},
    {146, 147, kAuthBase},
    {152, 152, kAuthBase},
    {156, 156, kAuthBase},
    {112, 112, kAccount},
    {117, 119, kAccount},
    {121, 123, kAccount},
    {125, 125, kAccount},
    {133, 136, kAccount},
    {148, 148, kAccount},
    {150, 151, kAccount},
    {153, 153, kAccount},
    {155, 155, kAccount},
    {158, 159, kAccount},
    {165, 166, kAccount},
    {130, 130, To<QOVAAuth::IDTokenResultEvents>},
    {201, 202, To<QOVAFriend::FriendBaseEvents>},
    {203, 203, To<QOVAFriend::QuereyFriendEvents>},
    {301, 303, To<QOVAWebView::WebViewResultEvents>},
    {304, 305, To<QOVAFriend::FriendBaseEvents>},
    {306, 306, To<QOVAWebView::WebViewResultEvents>},
    {307, 307, To<QOVAFriend::FriendBaseEvents>},
    {308, 308, To<QOVAWebView::WebViewResultEvents>},
    {401, 404, To<QOVAPush::PushBaseResultEvents>},
    {405, 409, To<QOVAPush::PushNotificationEvents>},
    {410, 411, To<QOVAPush::PushBaseResultEvents>},
    {501, 501, To<QOVANotice::NoticeResultEvents>},
    {601, 602, To<QOVATools::ToolsResultEvents>},
    {603, 603, To<QOVATools::CutoutResultEvents>},
    {607, 609, To<QOVATools::BindRewardResultEvents>},
    {703, 703, To<QOVAAnalytics::DeviceLevelResultEvents>},
    {801, 802, Through<QOVADir::OnDirTreeResult>},
    {901, 916, To<QOVACompliance::ComplianceResultEvents>},
    {918, 919, To<QOVACompliance::ComplianceResultEvents>},
    {1101, 1104, To<QOVACustomer::CustomerResultEvents>},
    {1201, 1201, To<QOVALBS::LBSIPInfoResultEvents>},
    {1301, 1301, To<QOVAExtend::ExtendEvents>},
    {1401, 1401, To<QOVATools::DNSResultEvents>},
    {1702, 1702, To<QOVADeepLink::DeepLinkResultEvents>},
    {1801, 1801, To<QOVATools::DetectNetWortResultEvents>},
    {1802, 1802, To<QOVATools::StartUdpSocketResultEvents>},
    {1803, 1803, To<QOVATools::AccelerateNetworkResultEvents>},
    {1804, 1804, To<QOVATools::AcceleratorTestLogEvents>},
    {1901, 1902, To<QOVAGroup::GroupBaseEvents>},
    {2001, 2005, To<QOVAPermission::PermissionResultEvents>},
};

} // namespace

QOVAMessageCenter* QOVAMessageCenter::Instance()
{
    if (!s_Instance) {
        auto* object = new tessel::SceneObject("QOVAMessageCenter");
        object->KeepAcrossScenes();
        s_Instance = object->Add<QOVAMessageCenter>();
    }
    return s_Instance.Get();
}

void QOVAMessageCenter::Init()
{
    // Must come before the registration: the adapter may answer as soon as it has the handler, and
    // a closed gate would swallow that answer. It also opens the gate again when the SDK is
    // started after a shutdown.
    s_Open = true;
    Adapter::CallWithHandler("set_tessel_callback_adapter", OnAdapterResult);
}

// Only the crash question can return a text of its own; all other ids give an empty string,
// whatever their observers do later.
std::string QOVAMessageCenter::OnQOVAResult(int32_t methodId, const std::string& json)
{
    constexpr int32_t kAuthResult = 104, kWakeUp = 109, kPageScript = 303, kCrash = 701;
    // Logged and dropped here, so 104 never reaches the range {101, 106} of kRoutes.
    if (methodId == kAuthResult) {
        QOVALog::LogError("QOVA_AUTH_GETAUTHRESULT");
        return "";
    }
    // Observers run on the calling thread, not on the main thread, and before the adapter gets its
    // return value. With the C callback, an exception of theirs is caught in OnAdapterResult.
    if (methodId == kPageScript) {
        ParseDelegate({methodId, json});
        return "";
    }
    if (methodId == kCrash)
        return QOVAAnalytics::OnCrashCallbackMessage(json);
    // Taken only after the early returns, so page script observers and the crash handler run
    // without it. The mutex is not recursive: an observer that called GetWakeUpLoginRet while it
    // was held would lock up.
    std::lock_guard lock(s_QueueLock);
    // A wake-up login is kept and also queued, so the AuthBaseResultEvents observers still hear of
    // it in its turn. A later one replaces the saved text.
    if (methodId == kWakeUp)
        s_WakeUpLoginRet = json;
    s_ResultQueue.push_back({methodId, json});
    return "";
}

void QOVAMessageCenter::ParseDelegate(const RetArgsWrapper& answer)
{
    for (const Range& range : kRoutes)
        if (answer.MethodId >= range.m_First && answer.MethodId <= range.m_Last)
            return range.m_Route(answer.RetJson, answer.MethodId);
}

void QOVAMessageCenter::OnFrame()
{
    // Stands before the return for an empty queue, so the frame time is counted in every frame and
    // not only in those with an answer.
    QOVAAnalytics::StepFrameTime(tessel::Time::UnscaledDelta());
    RetArgsWrapper answer;
    {
        // The lock ends with this block, before the answer is delivered. Observers may therefore
        // use the wake-up login or cause new answers, and the adapter's threads do not wait for
        // them.
        std::lock_guard lock(s_QueueLock);
        if (s_ResultQueue.empty())
            return;
        answer = std::move(s_ResultQueue.front());
        s_ResultQueue.pop_front();
    }
    // The answer has already left the queue, so one that makes an observer throw is logged once
    // and the next frame goes on with the following one.
    try {
        ParseDelegate(answer);
    } catch (...) {
        LogLost(std::current_exception());
    }
}

void QOVAMessageCenter::OnQuit()
{
    // Closed before the shutdown call, so answers that the adapter gives through its callback
    // while it stops are met with an empty string instead of being queued.
    s_Open = false;
    QOVASDK::notifyTesselShutdown();
}

namespace {
// The views may point into temporaries of the caller: the JSON is copied into a string before
// anything is queued. A method that is no number is logged and the message dropped.
void TakeMessage(std::string_view method, std::string_view json)
{
    if (auto methodId = tessel::ToNumber<int32_t>(method))
        QOVAMessageCenter::OnQOVAResult(*methodId, std::string(json));
    else
        QOVALog::LogError("Error Result, without a method id");
}
} // namespace

void QOVAMessageCenter::OnQOVAMessage(const std::string& result)
{
    // Text that cannot be decoded becomes an empty string, finds no separator below and is logged
    // as 0 bytes.
    const std::string text = tessel::Digest::FromBase64(result).value_or("");
    const size_t separator = text.find(kSeparator);
    if (separator == text.npos) // only its length: it may hold a token
        return QOVALog::LogError("Error Result, resultJson=<" + std::to_string(text.size()) + " bytes>");
    // Cuts at the first separator only, so later ones stay in the JSON. In "109@&@{}" the
    // separator is at 3, the method is "109" and the JSON starts at 6.
    TakeMessage(text.substr(0, separator), text.substr(separator + kSeparator.size()));
}

void QOVAMessageCenter::OnWakeLogin(const std::string& result)
{
    const size_t separator = result.find(kSeparator);
    if (separator == result.npos)
        return QOVALog::LogError("Error Result, without an answer");
    const size_t json = separator + kSeparator.size();
    // In "109@&@{}@&@x" the JSON starts at 6 and the next separator is at 8, which leaves two
    // characters, "{}". Without a second separator, npos minus the start is still larger than the
    // rest, and substr stops at the end of the text.
    TakeMessage(result.substr(0, separator), result.substr(json, result.find(kSeparator, json) - json));
}

// Parses the saved text anew at each call, so each caller gets an object of its own. An answer
// with an empty text counts as none.
std::shared_ptr<QOVAAuthResult> QOVAMessageCenter::GetWakeUpLoginRet()
{
    std::lock_guard lock(s_QueueLock);
    return s_WakeUpLoginRet.empty() ? nullptr : std::make_shared<QOVAAuthResult>(s_WakeUpLoginRet);
}

// Forgets the saved copy only; a 109 still in the queue is delivered all the same.
void QOVAMessageCenter::ClearWakeUpLoginRet()
{
    std::lock_guard lock(s_QueueLock);
    s_WakeUpLoginRet.clear();
}

void DescribeMessageCenter()
{
    // The strings are the names the methods are registered under, apart from their C++ names, so
    // renaming a function does not change them.
    tessel::Describe<QOVAMessageCenter, tessel::Component>("QOVAMessageCenter")
        .Method("OnQOVAMessage", &QOVAMessageCenter::OnQOVAMessage)
        .Method("OnWakeLogin", &QOVAMessageCenter::OnWakeLogin);
}

} // namespace QOVA
