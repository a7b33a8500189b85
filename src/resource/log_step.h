// A line in the log for a step of a load, while ResourceConfig::s_LoaderLogSwitch is on.
#pragma once
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/resource_config.h"

inline void LogStep(const char* what, const std::string& name)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogKey("res", what + name);
}
