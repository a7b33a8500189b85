/*
 * Defines functions of the SDK classes that do none of the real work. Several leave a note of
 * their call through StandIn::Note, with a name or path where that tells calls apart, and those
 * that return a bool answer false. The rest do nothing, except GetCirrelFolder, which builds a
 * real path.
 */
#include "src/base/stand_in.h"
#include "src/app/engine_game_helper.h"
#include "src/sdk/custom_http_dns_service.h"
#include "src/sdk/k4v_skerry_proxy.h"
#include "src/sdk/qova_api.h"
#include "src/sdk/sdk_manager.h"
#include "src/sdk/ua_report_helper.h"

void SDKManager::Init() { StandIn::Note("SDKManager.Init"); }
bool QOVA::QOVAAPI::UpdateConfigs(const std::map<std::string, std::string>&)
{
    StandIn::Note("QOVAAPI.UpdateConfigs");
    return false;
}
// Only the name is noted; type, message, stack and extra values are dropped.
void UAReportHelper::UAReportException(int, const std::string& name, const std::string&, const std::string&,
                                       const std::map<std::string, std::string>&)
{
    StandIn::Note("UAReportHelper.UAReportException " + name);
}
void UAReportHelper::UAReportChannelEvent(const std::string& name, const std::map<std::string, std::string>&,
                                          const std::string&, bool)
{
    StandIn::Note("UAReportHelper.UAReportChannelEvent " + name);
}
void CustomHttpDnsService::Update() {}
void UAReportHelper::ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                       const std::vector<std::string>&, const std::string&)
{
    StandIn::Note("UAReportHelper.ReportCustomEvent " + strEventName + " " + strCustomEventName);
}
void K4VSkerryProxy::Update() {}
// The co_return makes this a coroutine that ends without writing to the AppUpdateInfo, so a caller
// must not expect it to be filled in.
tessel::Routine K4VSkerryProxy::CheckAppUpdate(AppUpdateInfo*) { co_return; }
void K4VSkerryProxy::ContinueSkerryUpdate() {}
bool K4VSkerryProxy::InstallApk(const std::string& path)
{
    StandIn::Note("K4VSkerryProxy.InstallApk " + path);
    return false;
}
// Joined without a separator, so StoragePath has to end in a slash. The result ends in one too,
// and callers append a file name directly.
std::string K4VSkerryData::GetCirrelFolder() { return EngineGameHelper::StoragePath() + "cirrel/"; }
