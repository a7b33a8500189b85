// Events, revenue, crash hooks, sessions, funnel steps, the device's level, experiments.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/adapter/text_map.h"
#include "src/sdk/modules/result_events.h"

#include <functional>

namespace QOVA {

// DeviceLevel starts at 0, while GetDeviceLevel answers -1 on failure, so an unset result here
// does not look like a failed call there.
struct QOVADeviceLevelResult : QOVABaseResult {
    QOVA_RECORD(QOVADeviceLevelResult, QOVABaseResult)
    int32_t DeviceLevel = 0;
};

// The values run from 0 to 5 in this order and LogCrashInfo passes one on as the level, so add new
// ones at the end instead of between.
enum class QOVACrashLevel : int32_t {
    LogLevelSilent,
    LogLevelError,
    LogLevelWarn,
    LogLevelInfo,
    LogLevelDebug,
    LogLevelVerbose
};

// A crash channel that the configuration may name: "Veska" finds the one registered as "QOVA.QOVAVeskaCrash".
struct CrashChannel {
    // Either function may be left empty: the call that needs it then logs an error for this
    // channel and goes on to the next.
    std::function<void()> m_Init;
    std::function<void(int32_t level)> m_SetAutoReportLogLevel;
};

// Static methods around shared state: the registered crash channels and the observers of results.
// Calls go out through the methods, while the observers are reached through the two event lists; a
// crash question also takes their answer back, as the return value of OnCrashCallbackMessage. For
// a session, MarkSessionLoad comes first, and StepFrameTime then runs each frame until
// MarkSessionClosed.
struct QOVAAnalytics {
    static void InitAnalytics();
    static void InitFirebaseSDK();
    static void ReportEvent(const Text& eventName, const TextMap& paramsDic, const std::string& specificChannel = "",
                            const JsonText& extraJson = {});
    static void ReportRevenue(const Text& eventName, const TextMap& paramsDic, const Text& currency,
                              const Text& revenueValue, const std::string& specificChannel = "",
                              const JsonText& extraJson = {});
    // length may be less than the size of data; a negative or larger one is refused with a log
    // entry.
    static void ReportBinary(const Text& eventName, const std::string& data, int32_t length,
                             const std::string& specificChannel = "");
    static void FlushQOVAEvents();
    static void RestartAnalytics();
    static void StopAnalytics();
    static Text GetInstanceID(const Text& channel);
    static void StartTraceRoute(const Text& id);
    static Text StopTraceRoute();

    // Crash reports. The plug-ins of the configured crash channels are found by name.
    static void InitCrash();
    static void SetAutoReportLogLevel(int32_t level);
    static void LogCrashInfo(QOVACrashLevel level, const Text& tag, const Text& log);
    static void SetCrashUserValue(const Text& k, const Text& v);
    static void SetCrashUserId(const Text& userId);
    static void SetCrashCallback();
    static void ReportException(int32_t type, const Text& exceptionName, const Text& exceptionMsg,
                                const Text& exceptionStack, const TextMap& extInfo);

    // Sessions. While one runs, the times of its frames are sampled when the device may collect them.
    static void MarkSessionLoad(const Text& sessionName, const Text& extra_json);
    static void SetSessionExtraParam(const Text& extra_json);
    static void MarkSessionClosed();
    static void PostNetworkLatencyInSession(int32_t latencyMs);
    // StepFrameTime calls this for the frames of a sampled window; a direct call is passed on
    // whether sampling is on or not.
    static void PostFrameTimeInSession(float deltaSeconds);
    static void ReportCustomEventStep(const Text& eventName, uint32_t step, const Text& stepName, bool result,
                                      int32_t errorCode = 0, const JsonText& paramsJson = {});
    static void ReportLoginStep(uint32_t step, const Text& stepName, bool result, int32_t errorCode = 0,
                                const JsonText& paramsJson = {});
    static void ReportPayStep(uint32_t step, const Text& stepName, bool result, int32_t errorCode = 0,
                              const JsonText& paramsJson = {});
    static void ReportFunnel(FQOVAFunnelStep step_name, int32_t error_code = 0);
    static void ReportFunnelCustomEvent(const Text& l1_event_name, const Text& l2_event_name, int32_t error_code = 0);

    // Gives the level as its return value, or -1 when the adapter call fails, where
    // QueryDeviceLevel returns nothing.
    static int32_t GetDeviceLevel();
    static int32_t TestJudgeCustomDeviceLevel(const JsonText& parseJson = {});
    static void QueryDeviceLevel();
    static void SetDeviceLevel(int32_t level);
    static Text GetDeviceInfo(const Text& extra_josn);
    static bool IsDeviceInfoCollectEnable(const Text& deviceInfoName);
    static void CollectionStop();
    static void CollectionResume();
    static void RequestTrackingAuthorization();

    // Experiments.
    static void ZAXInit(const Text& guid, const Text& sceneid, bool isautopoll, bool isautoreport);
    static void ZAXStart();
    static void ZAXRefresh();
    static void ZAXSwitchGuid(const Text& guid);
    static Text ZAXGetExpInfoByLayerCode(const Text& layerCode, bool isreport);
    static Text ZAXGetExpInfoByName(const Text& name, bool isReport);

    // Register under the whole name, "qova.qovaveskacrash" for Veska: the search lowers the name
    // it builds, so a key with capitals is not found.
    inline static std::map<std::string, CrashChannel> s_CrashChannels; // names in lower case

    // For the result hub; the crash question comes on the thread that crashed.
    static std::string OnCrashCallbackMessage(const std::string& json);
    // Takes seconds and expects one call per frame; it returns at once unless MarkSessionLoad has
    // switched sampling on.
    static void StepFrameTime(float unscaledDelta);

    // The second type is the observers' answer, the string that OnCrashCallbackMessage returns;
    // the list for the device level names none.
    inline static ResultEvents<QOVABaseResult, std::string> CrashBaseRetEvents{"No callback for CrashBaseRetEvents !"};
    inline static ResultEvents<QOVADeviceLevelResult> DeviceLevelResultEvents{"No callback for DeviceLevelResult !"};
    QOVA_OBSERVERS(AddCrashBaseResultObserver, RemoveCrashBaseResultObserver, CrashBaseRetEvents)
    QOVA_OBSERVERS(AddDeviceLevelResultObserver, RemoveDeviceLevelResultObserver, DeviceLevelResultEvents)
};

} // namespace QOVA
