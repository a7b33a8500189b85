// The numbers of the builds that made the application package and the resources.
#pragma once
#include <string>

struct BuildNumber {
    static constexpr const char* resNumberName = "ResBuildNumber.bytes";
    inline static std::string AppBuildNumber = "-"; // from the package's list of files; scripts may write it
    static std::string ResBuildNumber();            // read anew: a hot update changes it; "none" or "error" without one
};

void DescribeBuildNumber();
