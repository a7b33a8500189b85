// The login's texts by key. Its files have the form of the launch screen's, but languages without a list read "zh".
#pragma once
#include "src/hotupdate/launch/ui_cs_string_table.h"

class UILoginStringTable : public UICSStringTable {
public:
    static constexpr const char* c_ConfigName = "login_ui_cs.json";

    UILoginStringTable()
        : UICSStringTable(c_ConfigName, "UILoginStringTable", "zh", "HotUpdateUICSStringTable.InitConfig")
    {
    }
};
