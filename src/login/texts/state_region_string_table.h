// The states and regions that this edition serves, with their names in the language of the moment.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct StateRegionInfo {
    bool operator==(const StateRegionInfo&) const = default;

    std::string Numeric; // three digits, as in ISO 3166-1
    std::string Name;
    bool EEA = false; // it belongs to the European Economic Area
};

class StateRegionStringTable {
public:
    using Rows = std::vector<std::shared_ptr<StateRegionInfo>>;
    static constexpr const char* c_ConfigName = "state_region_cs.json";
    static constexpr const char* Korea = "410";

    StateRegionStringTable(); // a faulty row ends the reading; those before it stay

    std::shared_ptr<StateRegionInfo> Get(const std::string& strID) const;
    const Rows& GetInfo() const { return m_StringTable; } // in the file's order
    static std::optional<std::string> LoadFromManual();   // the plain file in the manual folder

private:
    void AddString(const std::vector<StateRegionInfo>& records); // throws at a faulty row

    Rows m_StringTable;
};

void DescribeStateRegionStringTable();
