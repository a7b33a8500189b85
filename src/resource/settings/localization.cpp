/*
 * Chooses and keeps the current language code, a process-wide string that the functions here read
 * and write. A candidate comes from the phone's language or a caller, passes through Spoken, which
 * may bar Chinese, and is then checked against the manifest's list unless forced. A forced choice
 * may therefore be one that the manifest lacks, and TrySwitchDefaultIfCurLanguageInvalid repairs
 * that once a manifest is at hand. The player's own choice goes to LocalDB and leaves the current
 * code alone.
 */
#include "src/resource/settings/localization.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "src/app/app_config.h"
#include "src/app/local_db.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

namespace {

constexpr const char *s_IsLanguageRegisteredKey = "IsLanguageRegisteredKey", *s_LanguageKey = "LanguageKey";

// LanguageTypes, GetCurLanguage and the script constants all walk this table, so a new language
// needs a row here as well as its enumerator.
constexpr std::pair<const char*, LanguageType> kCodes[] = {
    {"zh", LanguageType::zh}, {"tw", LanguageType::tw},   {"us", LanguageType::us},
    {"kr", LanguageType::kr}, {"jp", LanguageType::jp},   {"pt", LanguageType::pt},
    {"es", LanguageType::es}, {"idn", LanguageType::idn}, {"th", LanguageType::th}};

// Names must match exactly. "Chinese" and "ChineseSimplified" both give "zh", and a name without a
// row, such as "English", gives the default "us".
std::string CodeOf(const std::string& systemLanguage)
{
    constexpr std::pair<const char*, const char*> kByName[] = {
        {"ChineseSimplified", "zh"}, {"Chinese", "zh"},    {"ChineseTraditional", "tw"},
        {"Japanese", "jp"},          {"Korean", "kr"},     {"Spanish", "es"},
        {"Indonesian", "idn"},       {"Portuguese", "pt"}, {"Thai", "th"}};
    for (auto [name, code] : kByName)
        if (systemLanguage == name)
            return code;
    return Localization::defaultLanguage;
}

void LogRegion()
{
    const tessel::RegionFacts& region = tessel::Facts::Now().Region;
    LogWrapper::LogDebug("[Region Info]");
    LogWrapper::LogDebug("ThreeLetterISORegionName:" + region.ThreeLetterISORegionName);
    LogWrapper::LogDebug("NativeName:" + region.NativeName);
    LogWrapper::LogDebug("Name:" + region.Name);
    LogWrapper::LogDebug("ISOCurrencySymbol:" + region.ISOCurrencySymbol);
    LogWrapper::LogDebug("EnglishName:" + region.EnglishName);
    LogWrapper::LogDebug("DisplayName:" + region.DisplayName);
    LogWrapper::LogDebug("CurrencySymbol:" + region.CurrencySymbol);
    LogWrapper::LogDebug("CurrencyNativeName:" + region.CurrencyNativeName);
    LogWrapper::LogDebug("CurrencyEnglishName:" + region.CurrencyEnglishName);
    LogWrapper::LogDebug("ThreeLetterWindowsRegionName:" + region.ThreeLetterWindowsRegionName);
    LogWrapper::LogDebug("TwoLetterISORegionName:" + region.TwoLetterISORegionName);
}

bool Contains(const std::vector<std::string>& languages, const std::string& code)
{
    return std::ranges::find(languages, code) != languages.end();
}

} // namespace

std::vector<std::string> Localization::LanguageTypes()
{
    std::vector<std::string> codes;
    for (auto [code, type] : kCodes)
        codes.emplace_back(code);
    return codes;
}

LanguageType Localization::GetCurLanguage()
{
    for (auto [code, type] : kCodes)
        if (s_CurLanguage == code)
            return type;
    return LanguageType::us;
}

std::optional<std::vector<std::string>> Localization::GetLanguages()
{
    const auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    // None means that the list is not known yet, which differs from an empty list:
    // SwitchToLanguage without force accepts any code in the first case and refuses every code in
    // the second.
    if (!resources || !resources->IsReady())
        return std::nullopt;
    return resources->LocalManifest()->m_CurLanauages;
}

// The id is the position in the list, counted from 0: "us" in { "jp", "zh", "tw", "us" } gives 3.
// A code that is not in the list gives 0, the same as the first entry.
uint8_t Localization::Convert2LangID(const std::string& curLangStr, const std::vector<std::string>& langStrList)
{
    auto found = std::ranges::find(langStrList, curLangStr);
    return found == langStrList.end() ? 0 : static_cast<uint8_t>(found - langStrList.begin());
}

std::optional<std::string> Localization::GetLocalLanguage()
{
    // The flag decides, not the text: a code stored under the language key without it counts as no
    // choice.
    if (LocalDB::GetInt(s_IsLanguageRegisteredKey, 0) < 1)
        return std::nullopt;
    return LocalDB::GetString(s_LanguageKey, "");
}

void Localization::SetLocalLanguage(const std::string& language)
{
    // A language that is not on offer only draws a warning and is stored all the same. Before the
    // manager is ready there is no list to compare with, so nothing is said.
    if (const auto offered = GetLanguages(); offered && !Contains(*offered, language))
        tessel::Log::Once(tessel::LogKind::Warning, "The game does not offer the language \"" + language + "\"" +
                                                        tessel::WhatThereIs(language, *offered));
    LocalDB::SetInt(s_IsLanguageRegisteredKey, 1);
    LocalDB::SetString(s_LanguageKey, language);
}

std::string Localization::Spoken(const std::string& languageType)
{
    // Only the exact text "true" lifts the bar; a missing setting reads as "false".
    const bool isBarred = languageType == "zh" && AppConfig::Setting("EnableChinese", "false") != "true";
    return isBarred ? defaultLanguage : languageType;
}

bool Localization::SwitchToLanguage(const std::string& languageType, bool force)
{
    // The check below uses the code after the bar, so a barred "zh" passes or fails as "us". A
    // refusal returns before s_CurLanguage is touched.
    const std::string code = Spoken(languageType);
    if (const auto languages = GetLanguages(); languages && !Contains(*languages, code) && !force) {
        LogWrapper::LogError("Localization SwitchToLanguage failed! " + code);
        return false;
    }
    s_CurLanguage = code;
    LogWrapper::LogDebug("Localization.SwitchToLanguage," + code);
    return true;
}

bool Localization::TrySwitchToSystemLanguage()
{
    LogRegion();
    const std::string name = tessel::NameOf(tessel::Application::GetLanguage());
    LogWrapper::LogDebug("[Language Info]" + name);
    // Forced, so it succeeds whatever the manifest offers; a phone in Thai sets "th" even where
    // the list lacks it.
    return SwitchToLanguage(CodeOf(name), true);
}

void Localization::TrySwitchDefaultIfCurLanguageInvalid(const ABManifest& local, const ManualFolder* manual)
{
    const std::vector<std::string>& offered = local.m_CurLanauages;
    if (Contains(offered, s_CurLanguage) || (manual && manual->HasLanguage(s_CurLanguage)))
        return;
    // The first entry is read below, so an empty list has to leave here, with the current language
    // kept.
    if (offered.empty())
        return LogWrapper::LogError("The manifest lists no language; staying with " + s_CurLanguage);
    LogWrapper::LogDebug(
        "Localization.SwitchDefaultIfCurLanguageInvalid, cur language do not in Manifest.m_CurLanauages");
    // The first entry goes through Spoken too: a list that opens with a barred "zh" leads to "us",
    // and force lets that stand even if the list has no "us".
    SwitchToLanguage(offered[0], true);
}

void DescribeLocalization()
{
    using Codes = tessel::SharedList<std::string>; // counts from 0, as the ids do
    auto languageType = tessel::Describe<LanguageType>("LanguageType");
    for (auto [code, type] : kCodes)
        languageType.Constant(code, type);
    // GetCurLanguage takes a flag from scripts and ignores it, answering with the code text. The
    // lists cross over as Codes, so an index that a script uses on GetLanguages agrees with the id
    // from Convert2LangID.
    tessel::Describe<Localization>("Localization")
        .Static(
            "GetCurLanguage", +[](bool /*bstring*/) { return Localization::s_CurLanguage; })
        .Static("SetLocalLanguage", &Localization::SetLocalLanguage)
        .Static(
            "GetLanguages", +[] { return std::optional<Codes>(Localization::GetLanguages()); })
        .Static(
            "Convert2LangID",
            +[](const std::string& code, Codes codes) { return Localization::Convert2LangID(code, codes.Items()); });
}
