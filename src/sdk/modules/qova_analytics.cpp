/*
 * Passes analytics, crash and session reports to the adapter by entry name, and keeps the little
 * state that has to live on this side. Parameter lists are turned into JSON before they are handed
 * over. Crash channels are picked from the configuration and looked up in s_CrashChannels. Frame
 * times are sampled here: MarkSessionLoad sets up s_FrameTime, StepFrameTime advances it and posts
 * the samples, and MarkSessionClosed clears it.
 */
#include "src/sdk/modules/qova_analytics.h"

#include "engine/data/json.h"
#include "engine/data/text.h"
#include "src/sdk/modules/qova_tools.h"

namespace QOVA {

const Properties QOVADeviceLevelResult::s_Properties = {
    Prop<&QOVADeviceLevelResult::DeviceLevel>("DeviceLevel", "device_level"),
};

void QOVAAnalytics::InitAnalytics()
{
    Adapter::Guarded("InitAnalytics", "init_adapter");
}
// A list marked as none goes out as null and an unmarked empty one as {}, as WriteJson keeps them
// apart; a filled one becomes, for example, {"item":"sword"}.
void QOVAAnalytics::ReportEvent(const Text& eventName, const TextMap& paramsDic, const std::string& specificChannel,
                                const JsonText& extraJson)
{
    Adapter::Guarded("ReportEvent", "report_event_adapter", eventName, WriteJson(paramsDic), specificChannel,
                     extraJson);
}
void QOVAAnalytics::ReportRevenue(const Text& eventName, const TextMap& paramsDic, const Text& currency,
                                  const Text& revenueValue, const std::string& specificChannel,
                                  const JsonText& extraJson)
{
    Adapter::Guarded("ReportRevenue", "report_revenue_adapter", eventName, WriteJson(paramsDic), currency, revenueValue,
                     specificChannel, extraJson);
}
void QOVAAnalytics::RestartAnalytics()
{
    Adapter::Call("restart_analytics_adapter");
}
void QOVAAnalytics::StopAnalytics()
{
    Adapter::Call("stop_analytics_adapter");
}
Text QOVAAnalytics::GetInstanceID(const Text& channel)
{
    return Adapter::Ask("GetInstanceID", Text(""), "get_instance_id_adapter", channel);
}
void QOVAAnalytics::StartTraceRoute(const Text& id)
{
    Adapter::Guarded("StartTraceRoutes", "start_trace_route_adapter", id);
}
Text QOVAAnalytics::StopTraceRoute()
{
    return Adapter::Ask("StopTraceRoute", Text(""), "stop_trace_route_adapter");
}
void QOVAAnalytics::LogCrashInfo(QOVACrashLevel level, const Text& tag, const Text& log)
{
    Adapter::Guarded("LogInfo", "log_crash_info_adapter", level, tag, log);
}
void QOVAAnalytics::SetCrashUserValue(const Text& k, const Text& v)
{
    Adapter::Guarded("SetCrashUserValue", "set_crash_user_value_adapter", k, v);
}
void QOVAAnalytics::SetCrashUserId(const Text& userId)
{
    Adapter::Guarded("SetCrashUserId", "set_crash_user_id_adapter", userId);
}
void QOVAAnalytics::SetCrashCallback()
{
    Adapter::Call("tessel_crash_callback_adapter");
}
void QOVAAnalytics::ReportException(int32_t type, const Text& exceptionName, const Text& exceptionMsg,
                                    const Text& exceptionStack, const TextMap& extInfo)
{
    Adapter::Guarded("ReportException", "report_exception_adapter", type, exceptionName, exceptionMsg, exceptionStack,
                     WriteJson(extInfo));
}
void QOVAAnalytics::SetSessionExtraParam(const Text& extra_json)
{
    Adapter::Guarded("SetSessionExtraParam", "set_session_extra_param", extra_json);
}
void QOVAAnalytics::PostNetworkLatencyInSession(int32_t latencyMs)
{
    Adapter::Guarded("PostNetworkLatencyInSession", "post_network_latency_in_session", latencyMs);
}
void QOVAAnalytics::PostFrameTimeInSession(float deltaSeconds)
{
    Adapter::Guarded("PostFrameTimeInSession", "post_frame_time_in_session", deltaSeconds);
}
void QOVAAnalytics::ReportCustomEventStep(const Text& eventName, uint32_t step, const Text& stepName, bool result,
                                          int32_t errorCode, const JsonText& paramsJson)
{
    Adapter::Guarded("ReportCustomEventStep", "report_custom_event_step", eventName, step, stepName, result, errorCode,
                     paramsJson);
}
void QOVAAnalytics::ReportLoginStep(uint32_t step, const Text& stepName, bool result, int32_t errorCode,
                                    const JsonText& paramsJson)
{
    Adapter::Guarded("ReportLoginStep", "report_login_step", step, stepName, result, errorCode, paramsJson);
}
void QOVAAnalytics::ReportPayStep(uint32_t step, const Text& stepName, bool result, int32_t errorCode,
                                  const JsonText& paramsJson)
{
    Adapter::Guarded("ReportPayStep", "report_pay_step", step, stepName, result, errorCode, paramsJson);
}
void QOVAAnalytics::ReportFunnel(FQOVAFunnelStep step_name, int32_t error_code)
{
    Adapter::Guarded("ReportFunnel", "report_funnel", step_name, error_code);
}
void QOVAAnalytics::ReportFunnelCustomEvent(const Text& l1_event_name, const Text& l2_event_name, int32_t error_code)
{
    Adapter::Guarded("ReportFunnelCustomEvent", "report_funnel_custom_event", l1_event_name, l2_event_name, error_code);
}
void QOVAAnalytics::QueryDeviceLevel()
{
    Adapter::Guarded("QueryDeviceLevel", "query_device_level");
}
void QOVAAnalytics::SetDeviceLevel(int32_t level)
{
    Adapter::Guarded("SetDeviceLevel", "set_device_level", level);
}
Text QOVAAnalytics::GetDeviceInfo(const Text& extra_josn)
{
    return Adapter::Ask("GetDeviceInfo", Text(""), "get_device_info_adapter", extra_josn);
}
bool QOVAAnalytics::IsDeviceInfoCollectEnable(const Text& deviceInfoName)
{
    return Adapter::Call<bool>("is_device_info_collect_enable", deviceInfoName);
}
void QOVAAnalytics::CollectionStop()
{
    Adapter::Guarded("CollectionStop", "set_collection_stop");
}
void QOVAAnalytics::CollectionResume()
{
    Adapter::Guarded("CollectionResume", "set_collection_resume");
}
void QOVAAnalytics::ZAXInit(const Text& guid, const Text& sceneid, bool isautopoll, bool isautoreport)
{
    Adapter::Guarded("ZAXInit", "zax_init", guid, sceneid, isautopoll, isautoreport);
}
void QOVAAnalytics::ZAXStart()
{
    Adapter::Guarded("ZAXStart", "zax_start");
}
void QOVAAnalytics::ZAXRefresh()
{
    Adapter::Guarded("ZAXRefresh", "zax_refresh");
}
void QOVAAnalytics::ZAXSwitchGuid(const Text& guid)
{
    Adapter::Guarded("ZAXSwitchGuid", "zax_switch_guid", guid);
}
// Hands Ask a none text where GetInstanceID and GetDeviceInfo hand it an empty one; keep the
// difference when copying one from the other.
Text QOVAAnalytics::ZAXGetExpInfoByLayerCode(const Text& layerCode, bool isreport)
{
    return Adapter::Ask("ZAXGetExpInfoByLayerCode", Text(), "zax_get_expinfo_by_layercode", layerCode, isreport);
}
Text QOVAAnalytics::ZAXGetExpInfoByName(const Text& name, bool isReport)
{
    return Adapter::Ask("ZAXGetExpInfoByName", Text(), "zax_get_expinfo_by_name", name, isReport);
}

// Sends nothing to the adapter; the caller gets a warning in the log and no error.
void QOVAAnalytics::InitFirebaseSDK()
{
    QOVALog::LogWarning("function not support");
}
void QOVAAnalytics::RequestTrackingAuthorization()
{
    QOVALog::LogWarning("function not support");
}

// A length of 3 for 5 bytes passes, and so does 0 for no bytes; 5 for 3 bytes is logged as "5 of 3
// bytes" and dropped before the adapter sees it.
void QOVAAnalytics::ReportBinary(const Text& eventName, const std::string& data, int32_t length,
                                 const std::string& specificChannel)
{
    // A length from outside must not make the adapter read behind the data.
    if (length < 0 || size_t(length) > data.size())
        return QOVALog::LogError("ReportBinary refused: " + std::to_string(length) + " of " +
                                 std::to_string(data.size()) + " bytes");
    Adapter::Guarded("ReportBinary", "report_binary_adapter", eventName, data, length, specificChannel);
}

// Ask brings back a text here, which is dropped, as the method returns nothing.
void QOVAAnalytics::FlushQOVAEvents()
{
    Adapter::Ask("FlushQOVAEvents", Text(), "flush_qova_events_adapter");
}

namespace {
// "QOVA.QOVA" + channel + "Crash" for every channel that the configuration names.
template <class F>
void EachCrashChannel(const char* defaultChannels, const char* what, const char* failed, F use)
{
    // defaultChannels is what GetConfig gets as the fallback for the setting; a list such as
    // "Veska,Other" is worked through one name at a time.
    for (const std::string& channel :
         tessel::Split(QOVATools::GetConfig<std::string>("ANALYTICS_CRASH_CHANNEL", defaultChannels), ',')) {
        // Stray commas and an empty setting can lead here and are no error.
        if (channel.empty())
            continue;
        const std::string name = "QOVA.QOVA" + channel + "Crash";
        tessel::Log::Write(tessel::LogKind::Message, what + name);
        // The try sits inside the loop, so a channel that is missing or throws is logged and the
        // next one still gets its turn.
        try {
            // "Veska" has become "QOVA.QOVAVeskaCrash" and is looked up as "qova.qovaveskacrash",
            // so capitals in the configuration make no difference.
            auto found = QOVAAnalytics::s_CrashChannels.find(tessel::Lower(name));
            if (found == QOVAAnalytics::s_CrashChannels.end())
                throw std::runtime_error("there is no crash channel " + name);
            use(found->second);
        } catch (...) {
            QOVALog::LogError(failed + tessel::TextOf(std::current_exception()));
        }
    }
}
} // namespace

void QOVAAnalytics::InitCrash()
{
    // The fallback list is empty: with no channel configured, nothing is initialised.
    EachCrashChannel("", "Init Crash, channel= ", "InitCrash failed ", [](const CrashChannel& channel) {
        // An empty std::function would throw when called; testing it first gives a message that
        // names the missing method.
        channel.m_Init ? channel.m_Init() : QOVALog::LogError("cannot get this method, methodName=Init");
    });
}

void QOVAAnalytics::SetAutoReportLogLevel(int32_t level)
{
    // The fallback here is Veska, while InitCrash falls back to no channel at all.
    EachCrashChannel("Veska", "Set report level, channel= ", "SetAutoReportLogLevel failed ",
                     [&](const CrashChannel& channel) {
                         channel.m_SetAutoReportLogLevel
                             ? channel.m_SetAutoReportLogLevel(level)
                             : QOVALog::LogError("cannot get this method, methodName= SetAutoReportLogLevel");
                     });
}

namespace {
// Windows without and with samples take turns while a session runs.
struct FrameTimeSampling {
    // m_On says whether frames are looked at in this session, m_Sampling which of the two windows
    // is running.
    bool m_On = false, m_Sampling = false;
    int32_t m_Cycle = 5; // seconds, the last of them sampled
    // Seconds since the current window began; set back to 0 at each change of window.
    float m_Elapsed = 0;
};
FrameTimeSampling s_FrameTime;

// As the publisher's remote configuration says, {"frame_time":5}. None: the default holds.
std::optional<int32_t> ConfiguredCycle()
{
    using C = QOVAConfig;
    const std::string text = QOVATools::GetConfig<std::string>(
        C::QOVA_LABEL_COLLECT_INTERVALS, C::QOVA_DEFAULT_JSON_STRING, C::QOVA_CONFIG_PROJECT_KLUV);
    // The pointers below lead into intervals, which has to live until the number has been copied
    // out.
    const auto intervals = tessel::Json::Parse(text);
    const auto* members = intervals ? intervals->As<tessel::Map>() : nullptr;
    const auto* value = members ? members->Find(C::QOVA_LABEL_DEVICE_INFO_SWITCHES_FRAME_TIME) : nullptr;
    const auto* seconds = value ? value->As<int64_t>() : nullptr;
    // An error is logged when the text is no JSON object, or when the entry is no integer or lies
    // above INT32_MAX. A missing entry or a negative number, such as {"frame_time":-1}, gives none
    // without a message.
    if (!members || (value && (!seconds || *seconds > INT32_MAX)))
        QOVALog::LogError(std::string(C::QOVA_LABEL_COLLECT_INTERVALS) + " names no whole seconds: " + text);
    else if (seconds && *seconds >= 0)
        return static_cast<int32_t>(*seconds);
    return std::nullopt;
}
} // namespace

void QOVAAnalytics::MarkSessionLoad(const Text& sessionName, const Text& extra_json)
{
    Adapter::Guard("MarkSessionLoad", [&] {
        // Starting over first drops what the last session left, so m_On stays false if the
        // question in the next line fails.
        s_FrameTime = FrameTimeSampling();
        s_FrameTime.m_On = IsDeviceInfoCollectEnable(QOVAConfig::QOVA_LABEL_DEVICE_INFO_SWITCHES_FRAME_TIME);
        // The fallback is the 5 that the reset has just restored, not the cycle of an earlier
        // session.
        s_FrameTime.m_Cycle = ConfiguredCycle().value_or(s_FrameTime.m_Cycle);
        Adapter::Call("mark_session_load", sessionName, extra_json);
    });
}

void QOVAAnalytics::MarkSessionClosed()
{
    // Sampling ends before the adapter is told, so whatever that call does, StepFrameTime posts
    // nothing until the next MarkSessionLoad.
    s_FrameTime = FrameTimeSampling();
    Adapter::Guarded("MarkSessionClosed", "mark_session_closed");
}

void QOVAAnalytics::StepFrameTime(float unscaledDelta)
{
    auto& sampling = s_FrameTime;
    if (!sampling.m_On)
        return;
    sampling.m_Elapsed += unscaledDelta;
    // With a cycle of 5 and frames of 0.5 s, frames 1 to 7 only add up; frame 8 reaches 4 s,
    // switches sampling on and is posted itself. Frame 9 is posted too, and frame 10 reaches 1 s
    // and switches sampling off unposted. With a cycle of 0 or 1 the very next frame switches it
    // on again.
    if (sampling.m_Elapsed >= float(sampling.m_Sampling ? 1 : sampling.m_Cycle - 1)) {
        sampling.m_Sampling = !sampling.m_Sampling;
        // What exceeds the window is dropped, not carried over, so long frames stretch the cycle.
        sampling.m_Elapsed = 0;
    }
    if (sampling.m_Sampling)
        PostFrameTimeInSession(unscaledDelta);
}

namespace {
template <class... A>
int32_t AskLevel(const char* operation, const char* entry, const A&... arguments)
{
    // Stays -1 when the call fails, as the assignment comes after the answer; both public methods
    // return it unchanged.
    int32_t level = -1;
    if (!Adapter::Guard(operation, [&] { level = Adapter::Call<int32_t>(entry, arguments...); }))
        QOVALog::LogError("unknown error");
    return level;
}
} // namespace

int32_t QOVAAnalytics::GetDeviceLevel()
{
    return AskLevel("GetDeviceLevel", "get_device_level");
}
int32_t QOVAAnalytics::TestJudgeCustomDeviceLevel(const JsonText& parseJson)
{
    return AskLevel("TestJudgeCustomDeviceLevel", "test_judge_custom_device_level", parseJson);
}

// Wraps the JSON in a result, puts it to the observers through AskFirst and returns the answer as
// text to whoever asked.
std::string QOVAAnalytics::OnCrashCallbackMessage(const std::string& json)
{
    return CrashBaseRetEvents.AskFirst(std::make_shared<QOVABaseResult>(json));
}

} // namespace QOVA
