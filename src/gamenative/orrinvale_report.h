// The plugin's reports to the publisher's monitoring: the analytics event "ov_monitor".
#pragma once
#include "src/gamenative/report_step.h"

#include <string>

namespace QOVA {
struct TextMap;
}

struct OrrinvaleReport {
    static void ReportStep(const ReportedStep& step, const std::string& extraJson, const std::string& reserved_1,
                           const std::string& reserved_2, const std::string& reserved_3 = "");
    static QOVA::TextMap Fields(const ReportedStep& step, const std::string& extraJson, const std::string& reserved_1,
                                const std::string& reserved_2, const std::string& reserved_3);
    static const std::string& REPORTTAG(); // the same for all reports of this process
    static std::string TimeStamp();        // milliseconds since 1970
};
