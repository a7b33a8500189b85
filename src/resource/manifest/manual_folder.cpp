/*
 * Lists the manual folder once and turns each file into an entry with two names: that of the
 * bundle or loose file, and that of the asset in it. Files go into the common tables or into those
 * of their language, which the constructor sets up first. Lookups read the current language at
 * every call, so a change of language needs no new listing.
 */
#include "src/resource/manifest/manual_folder.h"

#include "engine/data/files.h"
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/localization.h"

#include <filesystem>

namespace fs = std::filesystem;

ManualFolder::ManualFolder(const std::string& folder)
{
    tessel::Files::MakeFolder(folder);
    const std::string localized = std::string(Localization::s_LocalizedMannulDir) + "/";
    const auto languages = Localization::LanguageTypes();
    std::error_code error;
    // With the error code given, a folder that is not there yields no languages instead of an
    // exception.
    for (auto& entry : fs::directory_iterator(folder + "/" + localized, error)) {
        const std::string language = entry.path().filename();
        // Naming the language creates its tables, so HasLanguage is true even for an empty folder.
        // The second loop adds files just to tables that exist by then.
        if (std::find(languages.begin(), languages.end(), language) != languages.end())
            m_Localized[language];
        else if (entry.is_directory(error))
            LogWrapper::LogError("Can not find " + language + " in LanguageTypes, please check!");
    }
    for (const std::string& file : tessel::Files::List(folder)) {
        if (!file.starts_with(localized)) {
            Add(m_Common, "", folder + "/" + file);
            continue;
        }
        // Behind the prefix, "us/foo.cfg" gives "us". With no further slash the whole rest is
        // taken, so a file right inside the localized folder finds no language of its name and is
        // passed over.
        const std::string language = file.substr(localized.size(), file.find('/', localized.size()) - localized.size());
        if (auto names = m_Localized.find(language); names != m_Localized.end())
            Add(names->second, language + "_", folder + "/" + file);
    }
}

void ManualFolder::Add(Names& names, const std::string& prefix, const std::string& path)
{
    auto file = std::make_shared<ManualFile>();
    // Only the last part of the path counts, in lower case, which is what makes subfolders and
    // letter case irrelevant.
    std::string name = tessel::Lower(fs::path(path).filename().string());
    const bool isLoose = name.find('.') != name.npos;
    file->m_Path = path;
    if (isLoose) {
        // Steps over the five characters just written, or the ".lua" inside ".luac" would be found
        // again without end. "a.lua.lua" becomes "a.luac.luac".
        if (ResourceConfig::s_UseLuaBytes && name.ends_with(".lua")) // scripts are asked for as chunks
            for (size_t at = 0; (at = name.find(".lua", at)) != name.npos; at += 5)
                name.replace(at, 4, ".luac");
        file->m_Name = file->m_Asset = name;
        if (!prefix.empty())
            LogWrapper::LogDebug("NewFileMetaOfLocalizedCfgLuaInManual ", name, prefix.substr(0, prefix.size() - 1));
    } else {
        file->m_Name = prefix + name + (name == ResourceConfig::s_ShaderABName ? "" : ".bundle");
        // The last underscore stands for the dot: "hero_icon_png" holds "hero_icon.png". Without
        // one, or with just a leading one, the asset is called like the bundle.
        const size_t border = name.rfind('_');
        file->m_Asset = border == 0 || border == name.npos ? file->m_Name : name.replace(border, 1, ".");
    }
    // Made after both names have their final text, because the meta refers to them. They stay in
    // place behind the shared pointer.
    file->m_Meta = FileMeta({file->m_Name, {}});
    file->m_Meta.m_Files = file->m_Asset;
    file->m_Meta.SetIsAB(!isLoose);
    file->m_Meta.SetIsLoaded(true);
    file->m_Meta.SetIsInLocalHotUpdateDir(true);
    // In both tables the first file listed under a name stays.
    names.m_Assets.emplace(file->m_Asset, file);
    if (!names.m_Entries.emplace(file->m_Name, file).second)
        LogWrapper::LogWarning("Two manual files are called " + file->m_Name + "; " + path + " is left out.");
    LogWrapper::LogDebug("LoadAssetFromManual " + path);
}

// The member pointer picks the table, so both kinds of lookup share one order of search. Null when
// neither place has the name.
std::shared_ptr<ManualFile> ManualFolder::FindIn(Table Names::*table, const std::string& name) const
{
    auto find = [&, key = tessel::Lower(name)](const Names& names) {
        auto found = (names.*table).find(key);
        return found == (names.*table).end() ? nullptr : found->second;
    };
    if (auto localized = m_Localized.find(Localization::s_CurLanguage); localized != m_Localized.end())
        if (auto file = find(localized->second))
            return file;
    return find(m_Common);
}

// The keys are in lower case and the name is compared as it comes, so it has to be in lower case
// too.
bool ManualFolder::HasLocalizedLoose(const std::string& name) const
{
    auto localized = m_Localized.find(Localization::s_CurLanguage);
    if (localized == m_Localized.end())
        return false;
    auto found = localized->second.m_Entries.find(name);
    return found != localized->second.m_Entries.end() && !found->second->m_Meta.IsAB();
}
