/*
 * Builds one flat text map per plugin step and hands it to the SDK as an analytics event.
 * ReportStep is the entry and Fields does the assembling, reading the current sign-in each time.
 * The tag is made on first use and then kept, so that the reports of one run can be grouped.
 */
#include "src/gamenative/orrinvale_report.h"

#include "engine/core/clock.h"
#include "engine/data/digest.h"
#include "src/sdk/modules/qova_api.h"

using QOVA::QOVAAPI;

void OrrinvaleReport::ReportStep(const ReportedStep& step, const std::string& extraJson, const std::string& reserved_1,
                                 const std::string& reserved_2, const std::string& reserved_3)
{
    QOVAAPI::ReportEvent("ov_monitor", Fields(step, extraJson, reserved_1, reserved_2, reserved_3), "", extraJson);
}

// The return fields are fixed to "0" and empty text, so what came of a step has to travel in the
// reserved fields or in extraJson.
QOVA::TextMap OrrinvaleReport::Fields(const ReportedStep& step, const std::string& extraJson,
                                      const std::string& reserved_1, const std::string& reserved_2,
                                      const std::string& reserved_3)
{
    const std::string& tag = REPORTTAG();
    // Nobody may be signed in yet, and a login may lack an address; both give an empty user_email.
    const auto login = QOVAAPI::GetAuthResult();
    return {
        {"source", "1"},
        {"report_tag", tag},
        {"user_email", login ? login->Email.value_or("") : ""},
        {"method_name", step.m_Name},
        {"method_id", std::to_string(step.m_Number)},
        {"ret_code", "0"},
        {"ret_msg", ""},
        {"third_code", "0"},
        {"third_msg", ""},
        {"reserved_1", reserved_1},
        {"reserved_2", reserved_2},
        {"reserved_3", reserved_3},
        {"extra_json", extraJson},
    };
}

const std::string& OrrinvaleReport::REPORTTAG()
{
    static std::string report_tag;
    // Time goes into the hash, so a second computation would give another tag; the static keeps
    // the first one.
    if (report_tag.empty()) {
        report_tag = tessel::Digest::Md5Hex("Tessel" + TimeStamp() + QOVAAPI::GetDeviceInfo("").value_or(""));
        tessel::Log::Write(tessel::LogKind::Message, "OrrinvaleReport.REPORTTAG Get, report_tag=" + report_tag);
    }
    return report_tag;
}

std::string OrrinvaleReport::TimeStamp()
{
    return std::to_string(tessel::Clock::WallMilliseconds());
}
