/*
 * Lists the assets of the application package once and finds their load paths by file name. Each
 * goes into the table of its language or into the common one, and a lookup asks the current
 * language's table before the common one. Nothing changes the tables after construction, which is
 * why views of their keys can be handed out.
 */
#include "src/resource/manifest/resource_manifest.h"

#include "engine/assets/pack_file.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/resource/settings/localization.h"
#include "src/resource/settings/resource_config.h"

ResourceManifest::ResourceManifest()
{
    auto package = tessel::PackFile::OpenPackage(tessel::Application::GetDataPath());
    // Without a package the tables stay empty, and lookups find nothing.
    if (!package)
        return;
    constexpr std::string_view kLocalized = "localization/";
    for (const tessel::PackEntry& entry : package->Entries()) {
        if (entry.m_Kind == tessel::AssetKind::Any) // a plain file, no asset
            continue;
        const std::string path = tessel::Lower(entry.m_Name);
        // Without a slash this is 0, and the whole path is the name. "Localization/us/UI/Flag.png"
        // goes to language "us" as "flag.png", with the path "localization/us/ui/flag".
        const size_t name = path.rfind('/') + 1;
        const size_t dot = path.rfind('.'); // "hero.skin.png" is loaded as "hero.skin"
        Names& names = path.starts_with(kLocalized)
                           ? m_LocalizedName2path[path.substr(kLocalized.size(),
                                                              path.find('/', kLocalized.size()) - kLocalized.size())]
                           : m_Name2path;
        // When two folders hold the same file name, the first one listed stays.
        names.emplace(path.substr(name), path.substr(0, dot));
    }
}

std::string ResourceManifest::GetPath(const std::string& name) const
{
    const std::string wanted = tessel::Lower(name);
    if (auto localized = m_LocalizedName2path.find(Localization::s_CurLanguage);
        localized != m_LocalizedName2path.end())
        if (auto found = localized->second.find(wanted); found != localized->second.end())
            return found->second;
    auto found = m_Name2path.find(wanted);
    return found == m_Name2path.end() ? "" : found->second;
}

// Names are in lower case, so the pattern must be as well. Localized files go in first and emplace
// replaces nothing, so they win over common ones, and what the caller had in the map wins over
// both.
void ResourceManifest::GetNames(const std::string& pattern, std::map<std::string, std::string>& files) const
{
    auto add = [&](const Names& names) {
        for (auto& [name, path] : names)
            if (name.ends_with(pattern) && !IsStart(name, pattern))
                files.emplace(name, path);
    };
    if (auto localized = m_LocalizedName2path.find(Localization::s_CurLanguage);
        localized != m_LocalizedName2path.end())
        add(localized->second);
    add(m_Name2path);
}

// Appends to what is there. A name that is both localized and common appears twice.
void ResourceManifest::ListNames(std::vector<std::string_view>& names) const
{
    if (auto localized = m_LocalizedName2path.find(Localization::s_CurLanguage);
        localized != m_LocalizedName2path.end())
        for (auto& file : localized->second)
            names.push_back(file.first);
    for (auto& file : m_Name2path)
        names.push_back(file.first);
}
