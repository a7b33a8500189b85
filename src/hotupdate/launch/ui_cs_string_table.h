// The launch screen's texts by key: it runs before the scripts' texts are there. Read once, in the language of that
// moment.
//
// "us_hotupdate_ui_cs.json" holds [{"id": "…", "value": "…"}, …] for one language; where it is missing,
// "hotupdate_ui_cs.json" has such lists under "zh", "tw", "us", "kr" and "jp", and other languages read "us".
#pragma once
#include <map>
#include <string>
#include <vector>

struct ConfigBaseInfo {
    std::string id, value;
};

struct HotUpdateUICSConfig {
    std::vector<ConfigBaseInfo> zh, tw, us, kr, jp;
};

class UICSStringTable {
public:
    UICSStringTable() { LoadConfigFromLocal("hotupdate_ui_cs.json", "HotUpdateUICSStringTable", m_StringTable); }

    std::string Get(const std::string& strID) const; // what is no key comes back as it is

    static void LoadConfigFromLocal(const std::string& cfgName, const std::string& logName,
                                    std::map<std::string, std::string>& outStringTable);
    // Takes the current language's list out of the file of all languages.
    static void InitConfig(const HotUpdateUICSConfig& cfg, const std::string& cfgName, const std::string& logName,
                           std::map<std::string, std::string>& outStringTable);

private:
    std::map<std::string, std::string> m_StringTable;
};

void DescribeUICSStringTable();
