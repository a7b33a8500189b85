// Usage reports. The application configuration decides, row by row, which events exist, what they carry and which of
// the publisher's channels hear of them; its switch turns the sending off while the log lines stay.
#pragma once
#include "src/sdk/adapter/text_map.h"

struct UAReportHelper {
    using Params = QOVA::TextMap;
    enum ExceptionType : int32_t { EXCEPTION_TYPE_COCOA = 3, EXCEPTION_TYPE_CS, EXCEPTION_TYPE_JS, EXCEPTION_TYPE_LUA };

    static void UAReportException(int32_t type, const std::string& exceptionName, const std::string& exceptionMsg,
                                  const std::string& exceptionStack, const Params& extInfo = {});
    // A row with numbered parameters, "param_1" and on; the custom name goes along.
    static void ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                  const std::vector<std::string>& paramsList = {}, const std::string& extraJson = "");
    // To every channel of the event's row, each with the parameters it is to get.
    static void UAReportChannelEvent(const std::string& uaEventName, const Params& paramsDic = {},
                                     const std::string& extraJson = "", bool isRealTime = false);
    // Once directly, then as above.
    static void UAReportEvent(const std::string& uaEventName, const Params& paramsDic = {},
                              const std::string& extraJson = "", bool isRealTime = false);
};

void DescribeUAReportHelper();
