#include "src/base/stand_in.h"
#include "src/sdk/custom_http_dns_service.h"
#include "src/sdk/qova_api.h"
#include "src/sdk/sdk_manager.h"
#include "src/sdk/ua_report_helper.h"

void SDKManager::Init() { StandIn::Note("SDKManager.Init"); }
bool QOVA::QOVAAPI::UpdateConfigs(const std::map<std::string, std::string>&)
{
    StandIn::Note("QOVAAPI.UpdateConfigs");
    return false;
}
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
