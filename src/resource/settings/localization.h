// The language that the player sees, one for the whole process. It is chosen at the start; nobody is told of a switch,
// readers find the new one the next time they look.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class ABManifest;
class ManualFolder;

// The names are the codes.
enum class LanguageType { zh = 1, tw = 2, us = 4, kr = 8, jp = 16, pt = 32, es = 64, idn = 128, th = 256 };

struct Localization {
    static constexpr const char* defaultLanguage = "us";
    static constexpr const char* s_DevelopLanguage = "zh"; // its entries serve every language that has none of its own
    static constexpr const char* s_LocalizedMannulDir = "localization"; // in the manual folder; a folder a code
    inline static std::string s_CurLanguage = defaultLanguage;

    static std::vector<std::string> LanguageTypes();
    static LanguageType GetCurLanguage();                          // us for a code that is none of ours
    static std::optional<std::vector<std::string>> GetLanguages(); // of the local manifest, once there is one
    static uint8_t Convert2LangID(const std::string& curLangStr, const std::vector<std::string>& langStrList);

    // The player's choice, which counts from the next start.
    static std::optional<std::string> GetLocalLanguage();
    static void SetLocalLanguage(const std::string& language);

    // "zh" becomes "us" unless the game configuration enables it.
    static std::string Spoken(const std::string& languageType);
    // To what is spoken for it. Without `force` only to one of GetLanguages.
    static bool SwitchToLanguage(const std::string& languageType, bool force);
    static bool TrySwitchToSystemLanguage();

    // To the manifest's first language, when the current one is neither among them nor has files in the manual folder.
    static void TrySwitchDefaultIfCurLanguageInvalid(const ABManifest& local, const ManualFolder* manual);
    static void TrySwitchDefaultIfServerCurLanguageInvalid(const ABManifest& otherManifest, const ManualFolder* manual)
    {
        TrySwitchDefaultIfCurLanguageInvalid(otherManifest, manual);
    }
};

void DescribeLocalization();
