#include "src/sdk/sdk_manager.h"

#include "src/app/local_db.h"
#include "src/sdk/k4v_cirrel_lua_helper.h"
#include "src/sdk/kervis_agent.h"
#include "src/sdk/qova_api.h"
#include "src/sdk/ua_report_helper.h"

void SDKManager::Init()
{
    LogWrapper::LogInfo("SDKManager Init!");
    QOVA::QOVAAPI::InitSDK();
    QOVA::QOVAAPI::InitAnalytics();
    constexpr const char* kFirstLaunch = "FirstLaunchApp";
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
    KervisAgent::ConfigCrashServerUrl(s_CrashServerUrl);
    KervisAgent::InitWithAppId(s_KervisAppIDForAndroid);
    KervisAgent::ReRegistAllMonitors();
    KervisAgent::RegisterCrashCallback(std::make_shared<K4VCirrelLuaHelper::CrashCallBack>());
    LogWrapper::LogInfo([] { return "InitKervis param : \n{ url : " + s_CrashServerUrl + ", appId : " + s_KervisAppIDForAndroid + " }"; });
}

void SDKManager::SetKervisAppVersion(const std::string& app_version) { KervisAgent::SetAppVersion(app_version); }
