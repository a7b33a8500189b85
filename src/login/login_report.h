// Tells the publisher how far the player came.
#pragma once
#include "src/sdk/reports/ua_report_helper.h"

inline void ReportLogin(const std::string& step, const std::vector<std::string>& params = {})
{
    UAReportHelper::ReportCustomEvent("Login", step, params);
}
