// Files that a developer put into the manual folder by hand. They go before all others, and the manifest that is saved
// never hears of them: once they are removed, everything is as before.
//
//   foo.cfg, any/sub/folder/foo.cfg      the loose file foo.cfg, for every language
//   hero_icon_png                        the bundle hero_icon_png.bundle, which holds hero_icon.png
//   localization/us/…                    the same for one language; a bundle is called us_hero_icon_png.bundle there
#pragma once
#include "src/resource/manifest/file_meta.h"

#include <map>

struct ManualFile {
    std::string m_Name, m_Asset, m_Path;
    FileMeta m_Meta; // its texts are those above
};

class ManualFolder {
public:
    // Makes the folder when it is missing.
    explicit ManualFolder(const std::string& folder);

    bool HasLanguage(const std::string& language) const { return m_Localized.contains(language); }
    // Each asks the current language's files first, then the common ones, in any letter case.
    std::shared_ptr<ManualFile> Find(const std::string& abname) const { return FindIn(&Names::m_Entries, abname); }
    std::shared_ptr<ManualFile> FindByAsset(const std::string& asset) const { return FindIn(&Names::m_Assets, asset); }
    bool HasLocalizedLoose(const std::string& name) const; // in the current language only

private:
    using Table = std::map<std::string, std::shared_ptr<ManualFile>>;
    struct Names {
        Table m_Entries, m_Assets;
    };
    std::shared_ptr<ManualFile> FindIn(Table Names::*table, const std::string& name) const;
    void Add(Names& names, const std::string& prefix, const std::string& path);

    Names m_Common;
    std::map<std::string, Names> m_Localized; // by language
};
