// Records in the player's language, for screens that come before the scripts.
//
// "us_NAME" holds the list of one language. Where it is missing, "NAME" has such lists under "zh", "tw", "us", "kr" and
// "jp". A file of one language that has another form does not count.
#pragma once
#include "src/resource/settings/app_config_helper.h"
#include "src/resource/settings/localization.h"

template <class Record>
struct LanguageLists {
    using Records = std::vector<Record>;

    // `others`: whose list the languages read that have none in the common file. `commonLine` begins the debug line
    // that tells of its use. Throws when there are no records.
    static Records Load(const std::string& cfgName, const std::string& logName, const std::string& others,
                        const std::string& commonLine)
    {
        const std::string& language = Localization::s_CurLanguage;
        const std::string ownName = language + "_" + cfgName;
        auto own = AppConfigHelper::LoadAppConfig<Records>(ownName);
        if (own && std::ranges::all_of(*own, [](const Record& record) { return record == Record(); }))
            own.reset();
        LogWrapper::LogDebug((own ? logName + " InitConfig " + ownName : commonLine) + " with language=" + language);
        if (own)
            return *own;
        auto all = AppConfigHelper::LoadAppConfig<LanguageLists>(cfgName);
        if (!all || (all->Of(others)->empty() && (!all->Of(language) || all->Of(language)->empty())))
            all = AppConfigHelper::LoadAppConfig<LanguageLists>(cfgName, true);
        if (!all)
            throw std::runtime_error(logName + ": neither " + ownName + " nor " + cfgName + " can be read");
        const auto lack = [&](const std::string& member) {
            return logName + ": " + cfgName + " has nothing under \"" + member + "\"";
        };
        const Records* listed = all->Of(language);
        if (listed && !listed->empty())
            return *listed;
        if (listed && language != others) // a foreign text tells the player more than a key
            LogWrapper::LogError(lack(language) + "; \"" + others + "\" is read instead");
        if (all->Of(others)->empty())
            throw std::runtime_error(lack(others));
        return *all->Of(others);
    }

    static void Describe(const char* name)
    {
        using L = LanguageLists;
        tessel::Describe<L>(name)
            .Data("zh", &L::zh)
            .Data("tw", &L::tw)
            .Data("us", &L::us)
            .Data("kr", &L::kr)
            .Data("jp", &L::jp);
    }

    const Records* Of(const std::string& code) const
    {
        for (const auto& [name, list] : {std::pair{"zh", &zh}, {"tw", &tw}, {"us", &us}, {"kr", &kr}, {"jp", &jp}})
            if (code == name)
                return list;
        return nullptr;
    }

    Records zh, tw, us, kr, jp;
};
