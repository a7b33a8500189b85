/*
 * Builds the list of states and regions from a JSON list and keeps the rows that the running
 * edition serves. The constructor loads the rows and passes them to AddString, which checks,
 * filters and stores them; Get then searches the result by code. A std::runtime_error on the way
 * is logged in the constructor, so the object still exists, with fewer rows or none.
 */
#include "src/login/texts/state_region_string_table.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "src/app/app_config.h"
#include "src/hotupdate/launch/language_lists.h"
#include "src/resource/settings/resource_config.h"

#include <algorithm>

namespace {

constexpr const char *kUnitedStates = "840", *kAnyOtherPlace = "999";

// Logs and throws when a field is empty or the code is not three characters long. Only the length
// is tested, not whether they are digits. The += inside each log call also completes the text that
// is thrown.
void Check(const StateRegionInfo& row)
{
    std::string fault = "StateRegionStringTable.AddString, ";
    if (row.Numeric.empty() || row.Name.empty())
        LogWrapper::LogError(fault += "key or value is empty");
    else if (row.Numeric.size() != 3)
        LogWrapper::LogFatal(fault += "key size error Numeric:" + row.Numeric + " Name:" + row.Name);
    else
        return;
    throw std::runtime_error(fault);
}

// The code of an edition that serves one region alone.
std::optional<std::string> OnlyRegion()
{
    const auto edition = AppConfig::GameVersion();
    if (edition == AppConfig::USA_GV)
        return kUnitedStates;
    if (edition == AppConfig::HMT_GV)
        return kAnyOtherPlace;
    return std::nullopt;
}

} // namespace

StateRegionStringTable::StateRegionStringTable()
{
    try {
        const std::string logName = "StateRegionStringTable";
        AddString(
            LanguageLists<StateRegionInfo>::Load(c_ConfigName, logName, "zh", logName + " InitConfig " + c_ConfigName));
    } catch (const std::runtime_error&) {
        tessel::Log::CurrentException(c_ConfigName);
    }
}

void StateRegionStringTable::AddString(const std::vector<StateRegionInfo>& records)
{
    const auto only = OnlyRegion();
    for (const StateRegionInfo& row : records) {
        const auto held = Get(row.Numeric);
        if (held)
            LogWrapper::LogWarning("StateRegionStringTable.AddString, String Table Conflict,key=", row.Numeric,
                                   ",value=", held->Name);
        // This comes before the filter, so a faulty row ends the reading even if its region is not
        // served.
        Check(row);
        // Of 410, 840 and 999, the USA edition keeps 840, the HMT edition 999, and any other
        // edition 410 and 999.
        if (only ? row.Numeric != *only : row.Numeric == kUnitedStates)
            continue;
        // A repeated code overwrites the row in place: it keeps its position, and holders of the
        // pointer see the new values.
        if (held)
            *held = row;
        else
            m_StringTable.push_back(std::make_shared<StateRegionInfo>(row));
        // The one region is found, so later rows are not even checked.
        if (only)
            return;
    }
}

std::shared_ptr<StateRegionInfo> StateRegionStringTable::Get(const std::string& strID) const
{
    const auto found = std::ranges::find(m_StringTable, strID, &StateRegionInfo::Numeric);
    return found == m_StringTable.end() ? nullptr : *found;
}

std::optional<std::string> StateRegionStringTable::LoadFromManual()
{
    return tessel::Files::Read(ResourceConfig::ManualPath() + "/" + c_ConfigName);
}

void DescribeStateRegionStringTable()
{
    tessel::Describe<StateRegionInfo>("StateRegionInfo")
        .New<>()
        .Data("Numeric", &StateRegionInfo::Numeric)
        .Data("Name", &StateRegionInfo::Name)
        .Data("EEA", &StateRegionInfo::EEA);
    LanguageLists<StateRegionInfo>::Describe("StateRegionStringTable.HotUpdateUICSConfig");
}
