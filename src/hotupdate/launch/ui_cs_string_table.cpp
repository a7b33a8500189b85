#include "src/hotupdate/launch/ui_cs_string_table.h"

#include "src/resource/settings/app_config_helper.h"
#include "src/resource/settings/localization.h"

namespace {

// A later entry goes before an earlier one.
void AddString(const std::vector<ConfigBaseInfo>& configInfo, const std::string& logName,
               std::map<std::string, std::string>& outStringTable)
{
    for (const auto& [id, value] : configInfo) {
        if (id.empty() || value.empty()) {
            LogWrapper::LogError(logName, " AddString, key or value is empty,");
            continue;
        }
        if (const auto there = outStringTable.find(id); there != outStringTable.end())
            LogWrapper::LogWarning(logName, " AddString, String Table Conflict,key=", id, ",value=", there->second);
        outStringTable[id] = value;
    }
}

} // namespace

std::string UICSStringTable::Get(const std::string& strID) const
{
    const auto found = m_StringTable.find(strID);
    return found == m_StringTable.end() ? strID : found->second;
}

void UICSStringTable::LoadConfigFromLocal(const std::string& cfgName, const std::string& logName,
                                          std::map<std::string, std::string>& outStringTable)
{
    const std::string& language = Localization::s_CurLanguage;
    if (const auto own = AppConfigHelper::LoadAppConfig<std::vector<ConfigBaseInfo>>(language + "_" + cfgName)) {
        LogWrapper::LogDebug(logName, " InitConfig ", language + "_" + cfgName, " with language=", language);
        AddString(*own, logName, outStringTable);
    } else if (const auto all = AppConfigHelper::LoadAppConfig<HotUpdateUICSConfig>(cfgName)) {
        InitConfig(*all, cfgName, logName, outStringTable);
    }
}

void UICSStringTable::InitConfig(const HotUpdateUICSConfig& cfg, const std::string& cfgName, const std::string& logName,
                                 std::map<std::string, std::string>& outStringTable)
{
    const std::string& language = Localization::s_CurLanguage;
    LogWrapper::LogDebug(logName, " InitConfig ", cfgName, " with language=", language);
    AddString(language == "zh"   ? cfg.zh
              : language == "tw" ? cfg.tw
              : language == "kr" ? cfg.kr
              : language == "jp" ? cfg.jp
                                 : cfg.us,
              logName, outStringTable);
}

void DescribeUICSStringTable()
{
    tessel::Describe<ConfigBaseInfo>("ConfigBaseInfo")
        .Data("id", &ConfigBaseInfo::id)
        .Data("value", &ConfigBaseInfo::value);
    using C = HotUpdateUICSConfig;
    tessel::Describe<C>("HotUpdate.HotUpdateUICSConfig")
        .Data("zh", &C::zh)
        .Data("tw", &C::tw)
        .Data("us", &C::us)
        .Data("kr", &C::kr)
        .Data("jp", &C::jp);
}
