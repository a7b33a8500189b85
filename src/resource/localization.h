// The language the player sees.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class ManualFolder;

struct Localization {
    inline static std::string s_CurLanguage = "us";
    static constexpr const char* s_DevelopLanguage = "zh"; // its entries are always there
    static std::string s_LocalizedMannulDir();             // manual files, a folder for each language below it

    static std::vector<std::string> LanguageTypes() { return {"zh", "tw", "us", "kr", "jp", "pt", "es", "idn", "th"}; }
    static uint8_t Convert2LangID(const std::string& language, const std::vector<std::string>& languages);

    // False when the language is refused.
    static bool SwitchToLanguage(const std::string& languageType, bool force);
    static std::string GetLocalLanguage(); // the player's own choice, or empty
    static bool TrySwitchToSystemLanguage();
    // The first language on offer, when the current one is neither among them nor has files in the manual folder.
    static void TrySwitchDefaultIfInvalid(const std::vector<std::string>& offered, const ManualFolder* manual);
};
