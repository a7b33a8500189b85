// Short ways for scripts into the SDK's analytics and crash reports.
#pragma once
#include "src/sdk/modules/qova_push.h"
#include "src/sdk/reports/kervis_agent.h"
#include "src/sdk/reports/ua_report_helper.h"

enum class VORSKStatus : int32_t { VS_None, VS_Inland, VS_International }; // the SDK's editions

class K4VCirrelLuaHelper {
public:
    enum class FunnelStepEvents : int32_t { Login, Pay, Test1 };

    struct CrashCallBack : KervisCallback {
        std::string OnCrashBaseRetEvent(int32_t methodId, int32_t crashType) override;
    };

    static VORSKStatus VorskStatus() { return VORSKStatus::VS_International; }
    static void SyncOpenID(const std::string& /*openID*/) {} // no service of this edition wants to know it
    static void ReportEvent(const std::string& eventName, const UAReportHelper::Params& param,
                            const std::string& specificChannel, const std::string& extraJson);
    static std::shared_ptr<QOVA::QOVALocalNotification> GetVORSKLocalNotification(const std::string& json);

    // Absent and empty are the same. Both throw for a value that is no text, or no whole number.
    static std::string GetStringInJsonMap(const tessel::Map& map, const std::string& key);
    static int64_t GetLongInJsonMap(const tessel::Map& map, const std::string& key, int64_t def_value);

    void ReportCrashAssistLog(const std::string& tag, const std::string& info);
    void SetCrashAssistInfo(const std::string& key, const std::string& value);
    void ReportLuaException(const std::string& crashName, const std::string& info, const std::string& stack,
                            const UAReportHelper::Params& extraInfo);
    void ReportCSException(const std::string& crashName, const std::string& info, const std::string& stack,
                           const UAReportHelper::Params& extraInfo); // of the client's own code
    void RecordNewScene(const std::string& sceneName);               // ends the analytics session
    void ReportNetLatency(int32_t latencyMs);
    void ReportFunnelStepEvent(FunnelStepEvents evt, uint32_t step, const std::string& stepName, bool result,
                               int32_t errorCode, const std::string& extraJson);
};

void DescribeCirrelLuaHelper();
