// Usage reports to the channels that the application configuration lists.
#pragma once
#include <map>
#include <string>
#include <vector>

// Static functions only, so no object is needed. Arguments with defaults may be left out and are
// then empty.
struct UAReportHelper {
    static void UAReportException(int type, const std::string& exceptionName, const std::string& exceptionMsg,
                                  const std::string& exceptionStack, const std::map<std::string, std::string>& extInfo = {});
    // Reports are not real time unless the caller says so.
    static void UAReportChannelEvent(const std::string& uaEventName, const std::map<std::string, std::string>& paramsDic = {},
                                     const std::string& extraJson = "", bool isRealTime = false);
    // Here the parameters are a plain list, told apart by position and not by key.
    static void ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                  const std::vector<std::string>& paramsList = {}, const std::string& extraJson = "");
};
