// The account is about to be deleted: the player calls that off, or leaves. The screen stays until the flow closes it.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginDeleteAcount : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginDeleteAcount; }
    void SetData(int32_t day); // days that are left
};
