// Registers an account with the publisher, or gives one a new password. Both need a code that comes by mail.
#pragma once
#include "src/login/screens/ui_login_base.h"

class UILoginRegisterOrForget : public UILoginBase {
public:
    const char* UIName() const override { return UILoginUIName::UILoginRegisterOrForget; }
    void SetPanelType(bool isRegister);

protected:
    void OnInit() override;

private:
    static constexpr int mCD = 60; // seconds until another code may be asked for

    void SetViewPasswordBtnStatus();
    void ViewPasswordBtnClick();
    void ShowPasswordsDiffer(bool differ);
    void OnPasswordAgainChanged(std::string) { ShowPasswordsDiffer(false); }
    void BackToChannels();

    void SendCodeBtnClick();
    tessel::Routine SendCodeCoro(std::string mail);
    tessel::Routine TimeDownCoro();
    void ShowTimeDown(bool isRunning);

    void OnNextStepBtnClick();
    tessel::Routine RegisterCoro(std::string mail, std::string password, std::string code);
    tessel::Routine ResetPasswordCoro(std::string mail, std::string password, std::string code);

    bool mIsRegister = false, mIsHidePassword = true, isCD = false;
};
