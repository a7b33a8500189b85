// The language the player sees: a stand-in, with which nobody can choose one. The phone's language counts.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class ManualFolder;

struct Localization {
    inline static std::string s_CurLanguage = "us";
    static constexpr const char* s_DevelopLanguage = "zh"; // its entries are always there

    static std::vector<std::string> LanguageTypes() { return {"zh", "tw", "us", "kr", "jp", "pt", "es", "idn", "th"}; }
    static uint8_t Convert2LangID(const std::string& language, const std::vector<std::string>& languages);

    static void SwitchToLanguage(const std::string& languageType); // "us" in place of the development language
    static void SwitchToSystemLanguage();                          // "us" when it is none of ours
    // The first language on offer, when the current one is neither among them nor has files in the manual folder.
    static void TrySwitchDefaultIfInvalid(const std::vector<std::string>& offered, const ManualFolder* manual);
};
