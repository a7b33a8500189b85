// The client's own way to the publisher's cloud services. This edition has none: reports are checked, and not sent.
#pragma once
#include <string>
#include <vector>

struct K4VCirrelHelper {
    static void EditFile(const std::string& file); // makes a file writable, if it is there
    static void ReportEvent(const std::string& /*eventName*/, const std::string& /*key*/, const std::string& /*value*/,
                            const std::string& /*spChannels*/ = "", bool /*isRealTime*/ = false)
    {
    }
    static void ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                  const std::vector<std::string>& paramsList = {});
};
