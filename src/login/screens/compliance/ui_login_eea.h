// The player's date of birth, from three lists. The screen stays until the SDK's answer closes it; without one the
// player may try again after a while.
#pragma once
#include "src/login/screens/ui_login_base.h"

namespace tessel {
class Dropdown;
}

class UILoginEEA : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginEEA; }

protected:
    void OnInit() override;

private:
    void FillDays();
    void Confirm();
    void Cancel();
    tessel::Routine GiveUp();

    tessel::Ref<tessel::Dropdown> mYearDropDown, mMonthDropDown, mDayDropDown;
    bool mHasSendMsg = false;
};
