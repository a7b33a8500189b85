// What a content server's folder has to offer: <application version>/Android/<resource version>/manifest. The manifest
// is written last, so a version without one is not published.
#pragma once
#include "src/app/version.h"

#include <vector>

struct Release {
    Version m_AppVersion, m_ResVersion;
    std::string m_AppFolder, m_ResFolder; // as they are written
    auto operator<=>(const Release&) const = default;
};

std::vector<Release> ReleasesIn(const std::string& folder); // ascending
