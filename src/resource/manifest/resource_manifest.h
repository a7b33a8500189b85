// Loose resources: assets that lie in the application package beside the bundles. Those under "localization/us/" count
// for that language only.
#pragma once
#include "src/resource/manifest/i_manifest.h"

#include <string_view>
#include <unordered_map>
#include <vector>

class ResourceManifest : public IManifest {
public:
    ResourceManifest(); // lists the running application's package

    std::string GetPath(const std::string& name) const override; // without extension, as the engine loads it
    void GetNames(const std::string& pattern, std::map<std::string, std::string>& files) const override;
    void ListNames(std::vector<std::string_view>& names) const; // all of those, as long as this object lives

private:
    using Names = std::unordered_map<std::string, std::string>; // lower-case file name to path
    Names m_Name2path;
    std::unordered_map<std::string, Names> m_LocalizedName2path; // by language
};
