/*
 * Fills a key-to-text table with the records that LanguageLists::Load picks for the current
 * language, and answers lookups from it. All reading happens in the constructor; Get only searches
 * the map. A failed load is logged and not passed on, so the launch screen can still open.
 */
#include "src/hotupdate/launch/ui_cs_string_table.h"

#include "src/hotupdate/launch/language_lists.h"

using HotUpdateUICSConfig = LanguageLists<ConfigBaseInfo>;

// "us" is the list read when the common file has none for the current language.
UICSStringTable::UICSStringTable()
    : UICSStringTable("hotupdate_ui_cs.json", "HotUpdateUICSStringTable", "us",
                      "HotUpdateUICSStringTable InitConfig hotupdate_ui_cs.json")
{
}

UICSStringTable::UICSStringTable(const std::string& cfgName, const std::string& logName,
                                 const std::string& otherLanguagesRead, const std::string& commonLine)
{
    try {
        for (const ConfigBaseInfo& text : HotUpdateUICSConfig::Load(cfgName, logName, otherLanguagesRead, commonLine))
            AddString(text, logName);
    } catch (const std::runtime_error& error) {
        // With the table empty, Get hands each key back, so the player sees keys in place of
        // texts.
        LogWrapper::LogError(error.what());
    }
}

// A later entry goes before an earlier one.
void UICSStringTable::AddString(const ConfigBaseInfo& text, const std::string& logName)
{
    // The warning shows the older value. After ("a", "x"), an entry ("a", "y") warns with x and y
    // is kept; a following ("a", "") warns with y, logs an error and leaves y in place.
    if (const auto there = m_StringTable.find(text.id); there != m_StringTable.end())
        LogWrapper::LogWarning(logName, " AddString, String Table Conflict,key=", text.id, ",value=", there->second);
    if (text.id.empty() || text.value.empty())
        LogWrapper::LogError(logName, " AddString, key or value is empty,");
    else
        m_StringTable[text.id] = text.value;
}

std::string UICSStringTable::Get(const std::string& strID) const
{
    const auto found = m_StringTable.find(strID);
    return found == m_StringTable.end() ? strID : found->second;
}

void DescribeUICSStringTable()
{
    tessel::Describe<ConfigBaseInfo>("ConfigBaseInfo")
        .Data("id", &ConfigBaseInfo::id)
        .Data("value", &ConfigBaseInfo::value);
    HotUpdateUICSConfig::Describe("HotUpdate.HotUpdateUICSConfig");
}
