#include "src/resource/settings/localization.h"

#include "engine/device/application.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/manual_folder.h"

#include <algorithm>

uint8_t Localization::Convert2LangID(const std::string& language, const std::vector<std::string>& languages)
{
    auto found = std::find(languages.begin(), languages.end(), language);
    return found == languages.end() ? 0 : static_cast<uint8_t>(found - languages.begin());
}

void Localization::SwitchToLanguage(const std::string& languageType)
{
    s_CurLanguage = languageType == s_DevelopLanguage ? "us" : languageType;
}

void Localization::SwitchToSystemLanguage()
{
    using tessel::Language;
    switch (tessel::Application::GetLanguage()) {
    case Language::Korean:
        return SwitchToLanguage("kr");
    case Language::Japanese:
        return SwitchToLanguage("jp");
    case Language::ChineseTraditional:
        return SwitchToLanguage("tw");
    default:
        return SwitchToLanguage("us");
    }
}

void Localization::TrySwitchDefaultIfInvalid(const std::vector<std::string>& offered, const ManualFolder* manual)
{
    const bool isOffered = std::find(offered.begin(), offered.end(), s_CurLanguage) != offered.end();
    if (offered.empty() || isOffered || (manual && manual->HasLanguage(s_CurLanguage)))
        return;
    LogWrapper::LogDebug(
        "Localization.SwitchDefaultIfCurLanguageInvalid, cur language do not in Manifest.m_CurLanauages");
    SwitchToLanguage(offered[0]);
}
