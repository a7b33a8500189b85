/*
 * Makes a file writable for its owner and checks the names of custom events, logging what is
 * wrong. File system errors arrive in an error code.
 */
#include "src/sdk/reports/k4v_cirrel_helper.h"

#include "src/base/log/log_wrapper.h"

#include <filesystem>

void K4VCirrelHelper::EditFile(const std::string& file)
{
    namespace fs = std::filesystem;
    std::error_code error;
    if (!fs::is_regular_file(file, error))
        return;
    // Adds the one right to those the file has; without perm_options::add it would replace them
    // all.
    fs::permissions(file, fs::perms::owner_write, fs::perm_options::add, error);
    if (error)
        LogWrapper::LogError("[SDK] " + file + " cannot be made writable: " + error.message());
}

void K4VCirrelHelper::ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                        const std::vector<std::string>&)
{
    if (strEventName.empty())
        LogWrapper::LogError("[SDK] ReportCustomEvent strEventName invalid");
    else if (strCustomEventName.empty())
        LogWrapper::LogError("[SDK] ReportCustomEvent strCustomEventName invalid");
}
