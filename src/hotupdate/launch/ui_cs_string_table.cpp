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
        AddString(*own, logName, outStringTable);
        return;
    }
    const auto all = AppConfigHelper::LoadAppConfig<HotUpdateUICSConfig>(cfgName);
    if (all)
        AddString(language == "zh"   ? all->zh
                  : language == "tw" ? all->tw
                  : language == "kr" ? all->kr
                  : language == "jp" ? all->jp
                                     : all->us,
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
