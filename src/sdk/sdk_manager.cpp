/*
 * Brings up the SDK, then analytics, reports the launch, and sets up crash reports last. Errors
 * logged before that last step are not forwarded to the crash library, as its log hook is not in
 * place yet.
 */
#include "src/sdk/sdk_manager.h"

#include "src/app/app_config.h"
#include "src/app/local_db.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"
#include "src/sdk/reports/kervis_agent.h"
#include "src/sdk/reports/ua_report_helper.h"

void SDKManager::Init()
{
    LogWrapper::LogInfo("SDKManager Init!");
    QOVA::QOVAAPI::InitSDK();
    QOVA::QOVAAPI::InitAnalytics();
    constexpr const char* kFirstLaunch = "FirstLaunchApp";
    // An unset key reads as 1, so the first run reports "FirstLaunch" and stores 0; later runs
    // read 0 and report "ActiveApp".
    const bool isFirst = LocalDB::GetInt(kFirstLaunch, 1) == 1;
    const char* event = isFirst ? "FirstLaunch" : "ActiveApp";
    UAReportHelper::ReportCustomEvent("Login", event);
    UAReportHelper::UAReportChannelEvent(event);
    if (isFirst)
        LocalDB::SetInt(kFirstLaunch, 0);
    InitKervis();
}

void SDKManager::InitKervis()
{
    // Where the reports go, and as whose.
    const std::string url = AppConfig::Setting("CrashServerUrl", "https://crash.nalvora.example/pb/async");
    const std::string appId = AppConfig::Setting("KervisAppIDForAndroid", "5f0c1a7e3b");
    // The address comes before the start, so the library has it when it begins, and InitWithAppId
    // can show it in its diagnostic line.
    KervisAgent::ConfigCrashServerUrl(url);
    KervisAgent::InitWithAppId(appId);
    KervisAgent::ReRegistAllMonitors();
    const std::string param = "InitKervis param : \n{ url : " + url + ", appId : " + appId + " }";
    LogWrapper::LogDebug("Android " + param);
    KervisAgent::RegisterCrashCallback(std::make_shared<K4VCirrelLuaHelper::CrashCallBack>());
    LogWrapper::LogInfo(param);
}

void SDKManager::SetKervisAppVersion(const std::string& app_version)
{
    KervisAgent::SetAppVersion(app_version);
}
