// Usage events of the hot update.
#pragma once
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "src/sdk/reports/ua_report_helper.h"

inline void ReportHotUpdate(const std::string& customEventName, const std::vector<std::string>& params = {})
{
    UAReportHelper::ReportCustomEvent("HotUpdate", customEventName, params, "");
}

inline std::string SecondsSince(int64_t nanoseconds) // of the clock; a duration as the events carry it
{
    return tessel::NumberText(float((tessel::Clock::Nanoseconds() - nanoseconds) / 1'000'000) / 1000.0f);
}
