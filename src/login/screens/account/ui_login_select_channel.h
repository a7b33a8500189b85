// The player picks how to sign in: with the publisher's own account, as a guest, or through a provider.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginSelectChannel : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginSelectChannel; }

protected:
    void OnInit() override;

private:
    void OpenRegisterOrForget(bool isRegister);
    void OnEnterGameBtnOnClick();
    void ChannelBtnOnClick(int32_t channelID);
    void AuthorityLogin(int32_t channelID, CustomAccountForm customAccountInfo);
};
