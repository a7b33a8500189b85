// The launch screen's texts by key: it runs before the scripts' texts are there. Read once, in the language of that
// moment, from "hotupdate_ui_cs.json": lists of {"id": "…", "value": "…"} as language_lists.h has them.
#pragma once
#include <map>
#include <string>

struct ConfigBaseInfo {
    bool operator==(const ConfigBaseInfo&) const = default;

    std::string id, value;
};

class UICSStringTable {
public:
    UICSStringTable();

    std::string Get(const std::string& strID) const; // what is no key comes back as it is

protected:
    // The arguments are those of LanguageLists::Load. Without a file the table stays empty, with an error line.
    UICSStringTable(const std::string& cfgName, const std::string& logName, const std::string& otherLanguagesRead,
                    const std::string& commonLine);

private:
    void AddString(const ConfigBaseInfo& text, const std::string& logName);

    std::map<std::string, std::string> m_StringTable;
};

void DescribeUICSStringTable();
