// Usage events of the hot update.
#pragma once
#include "src/sdk/reports/ua_report_helper.h"

inline void ReportHotUpdate(const std::string& customEventName, const std::vector<std::string>& params = {})
{
    UAReportHelper::ReportCustomEvent("HotUpdate", customEventName, params, "");
}
