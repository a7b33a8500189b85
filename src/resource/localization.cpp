/*
 * Keeps the current language in one static string and chooses it from the system's language or
 * from those on offer. Each change goes through SwitchToLanguage, so its replacement of zh holds
 * for all of them.
 */
#include "src/resource/localization.h"

#include "engine/device/application.h"
#include "src/base/log_wrapper.h"
#include "src/resource/manual_folder.h"

#include <algorithm>

std::string Localization::s_LocalizedMannulDir() { return ResourceConfig::ManualPath() + "/localization"; }

uint8_t Localization::Convert2LangID(const std::string& language, const std::vector<std::string>& languages)
{
    // The id is a position in the given list and means nothing with another one. In the order of
    // LanguageTypes() "us" gives 2; an unknown language gives 0, the same as the first entry.
    auto found = std::find(languages.begin(), languages.end(), language);
    return found == languages.end() ? 0 : static_cast<uint8_t>(found - languages.begin());
}

bool Localization::SwitchToLanguage(const std::string& languageType, bool)
{
    // The development language does not become the current one here: us takes its place.
    s_CurLanguage = languageType == "zh" ? "us" : languageType;
    return true;
}

std::string Localization::GetLocalLanguage() { return ""; }

bool Localization::TrySwitchToSystemLanguage()
{
    using tessel::Language;
    switch (tessel::Application::GetLanguage()) {
    case Language::Korean: return SwitchToLanguage("kr", true);
    case Language::Japanese: return SwitchToLanguage("jp", true);
    case Language::ChineseTraditional: return SwitchToLanguage("tw", true);
    default: return SwitchToLanguage("us", true);
    }
}

void Localization::TrySwitchDefaultIfInvalid(const std::vector<std::string>& offered, const ManualFolder* manual)
{
    const bool isOffered = std::find(offered.begin(), offered.end(), s_CurLanguage) != offered.end();
    // The check for an empty list also guards offered[0] below. With "pt" current, {"kr", "jp"} on
    // offer and no manual files for "pt", the language becomes "kr".
    if (offered.empty() || isOffered || (manual && manual->HasLanguage(s_CurLanguage)))
        return;
    LogWrapper::LogDebug("Localization.SwitchDefaultIfCurLanguageInvalid, cur language do not in Manifest.m_CurLanauages");
    SwitchToLanguage(offered[0], true);
}
