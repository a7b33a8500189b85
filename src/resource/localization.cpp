#include "src/resource/localization.h"

#include "engine/device/application.h"
#include "src/resource/resource_config.h"

#include <algorithm>

std::string Localization::s_LocalizedMannulDir() { return ResourceConfig::ManualPath() + "/localization"; }

uint8_t Localization::Convert2LangID(const std::string& language, const std::vector<std::string>& languages)
{
    auto found = std::find(languages.begin(), languages.end(), language);
    return found == languages.end() ? 0 : static_cast<uint8_t>(found - languages.begin());
}

bool Localization::SwitchToLanguage(const std::string& languageType, bool)
{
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
