/*
 * Lists the published versions in a content server's folder by walking two levels of folders whose
 * names parse as versions. EachVersion does the walk at both levels, and a release counts once its
 * manifest exists.
 */
#include "tools/pack/releases.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

template <class F>
void EachVersion(const fs::path& folder, F visit)
{
    // A folder that cannot be opened, such as one that does not exist yet, counts as empty and is
    // no error.
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder, error)) {
        try {
            visit(entry.path(), Version::Parse(entry.path().filename()));
        } catch (const std::invalid_argument&) { // the folder of the files, or of the zips
        }
    }
}

} // namespace

std::vector<Release> ReleasesIn(const std::string& folder)
{
    std::vector<Release> releases;
    EachVersion(folder, [&](const fs::path& application, const Version& appVersion) {
        EachVersion(application / "Android", [&](const fs::path& resources, const Version& resVersion) {
            if (std::error_code error; fs::exists(resources / "manifest", error))
                releases.push_back({appVersion, resVersion, application.filename(), resources.filename()});
        });
    });
    // Sorted by application version, then by resource version; WhatHigherVersionsDo relies on this
    // order.
    std::ranges::sort(releases);
    return releases;
}
