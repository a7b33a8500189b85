/*
 * Runs one form for two purposes, registering an account and resetting a password; mIsRegister
 * picks the title, the purpose of the code, the request and the reports. The buttons check the
 * input, lock the screen and start a routine in TaskManager. Such a routine can outlive the form,
 * so after its await it tests a Ref before it touches a member. A registration ends as a sign-in,
 * while a reset leads back to the channels.
 */
#include "src/login/screens/account/ui_login_register_or_forget.h"

#include "engine/ui/widgets/input_field.h"
#include "src/app/app_config.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/account/account_rules.h"
#include "src/login/screens/account/ui_login_select_channel.h"

using tessel::ContentType, tessel::InputField, tessel::Routine;
using Self = UILoginRegisterOrForget;

void UILoginRegisterOrForget::OnInit()
{
    OnRelease("CancelBtn", "CancelBtnClick", {this, &Self::BackToChannels});
    OnRelease("NextStepBtn", "NextStepBtnClick", {this, &Self::OnNextStepBtnClick});
    OnClick("SendCodeBtn", {this, &Self::SendCodeBtnClick});
    OnClick("ViewPasswordBtn", {this, &Self::ViewPasswordBtnClick});
    ShowTimeDown(false);
    SetViewPasswordBtnStatus();
    Show("Tips", false);
    if (auto* again = Part<InputField>("PasswordAgain"))
        again->m_OnChanged.Add({this, &Self::OnPasswordAgainChanged});
}

void UILoginRegisterOrForget::SetPanelType(bool isRegister)
{
    mIsRegister = isRegister;
    SetLabel("Title", GetString(isRegister ? "str_login_register_title" : "str_login_forget_password_title"));
}

// Brings both icons and both fields in line with mIsHidePassword. The first display and each tap
// go through here, so they cannot disagree.
void UILoginRegisterOrForget::SetViewPasswordBtnStatus()
{
    Show("On", !mIsHidePassword);
    Show("Off", mIsHidePassword);
    for (const char* name : {"Password", "PasswordAgain"})
        if (auto* field = Part<InputField>(name))
            field->SetContentType(mIsHidePassword ? ContentType::Password : ContentType::Standard);
}

void UILoginRegisterOrForget::ViewPasswordBtnClick()
{
    mIsHidePassword = !mIsHidePassword;
    SetViewPasswordBtnStatus();
}

// The tip takes the place of the repetition's text and placeholder, so the three are switched
// together.
void UILoginRegisterOrForget::ShowPasswordsDiffer(bool differ)
{
    Show("PasswordTips", differ);
    Show("PawwordAgainText", !differ);
    Show("PasswordAgainPlaceHolder", !differ);
}

void UILoginRegisterOrForget::BackToChannels()
{
    CreateUI<UILoginSelectChannel>();
    Destroy();
}

void UILoginRegisterOrForget::SendCodeBtnClick()
{
    // The button can still be tapped during the countdown; this test is what makes such a tap do
    // nothing.
    if (isCD)
        return;
    const std::string mail = Typed("Mail");
    // Returns before Lock, so a refused address leaves nothing to unlock.
    if (!AccountRules::CheckMail(mail))
        return Toast(AccountRules::kMailFault);
    Lock();
    TaskManager::Instance()->StartTask(SendCodeCoro(mail));
}

// Takes the address by value: the routine goes on after SendCodeBtnClick has returned and its
// local string is gone.
Routine UILoginRegisterOrForget::SendCodeCoro(std::string mail)
{
    const tessel::Ref self = this;
    ReportLogin(mIsRegister ? "RegVerificationCode" : "ForgetPwdVerificationCode");
    const auto purpose = mIsRegister ? MobileVerifyCodeType::Register : MobileVerifyCodeType::ResetPassword;
    const AccountAnswer answer = co_await AuthHelper::RequestVerifyCode(mail, purpose, "", "{}");
    if (!self) // whoever closed it has unlocked
        co_return;
    if (answer.retCode == 0) {
        Show("Tips", true);
        Toast("str_login_register_or_forget_password_send_code_success");
        // Begins only after a success, so a failed request may be repeated at once. Until then the
        // lock holds off a second tap. The countdown is started by the screen, not by TaskManager,
        // because it uses this without a Ref.
        StartRoutine(TimeDownCoro());
    } else {
        ShowFailure(answer);
    }
    UnLock(false);
}

Routine UILoginRegisterOrForget::TimeDownCoro()
{
    ShowTimeDown(true);
    const std::function<void(int)> show = [this](int left) {
        SetLabel("TimeDown", tessel::Format(GetString("str_login_register_or_forget_password_time_down"), left));
    };
    co_await CountDown(mCD, show);
    ShowTimeDown(false);
}

void UILoginRegisterOrForget::ShowTimeDown(bool isRunning)
{
    // The flag changes along with the labels, so taps are ignored just while the remaining time is
    // shown.
    isCD = isRunning;
    Show("SendCodeBtnName", !isRunning);
    Show("TimeDown", isRunning);
}

// Checks in a fixed order: address, password, repetition, code. The first fault shows its text and
// returns before Lock, so nothing is sent and the form stays usable.
void UILoginRegisterOrForget::OnNextStepBtnClick()
{
    const std::string mail = Typed("Mail"), password = Typed("Password"), code = Typed("Code");
    if (const char* fault = AccountRules::FaultOf(mail, password))
        return Toast(fault);
    if (password != Typed("PasswordAgain")) {
        ShowPasswordsDiffer(true);
        return Toast("str_login_error_code_password_is_not_same");
    }
    if (code.empty())
        return Toast("str_login_error_code_code_isnull");
    // Comes before the routine starts, since the routine itself unlocks when its answer is there.
    Lock();
    TaskManager::Instance()->StartTask(mIsRegister ? RegisterCoro(mail, password, code)
                                                   : ResetPasswordCoro(mail, password, code));
    ReportLogin(mIsRegister ? "RegNext" : "ForgetPwdNext");
}

Routine UILoginRegisterOrForget::RegisterCoro(std::string mail, std::string password, std::string code)
{
    const tessel::Ref self = this;
    const auto form = std::make_shared<AuthQOVACustomAccountInfo>();
    // One request both registers and signs in, so the answer is handled like that of any sign-in.
    // The form is shared because LoginEnd needs it again after the await.
    form->authType = AuthQOVACustomAccountType::REG_THEN_AUTH;
    form->account = mail;
    form->password = password;
    form->verifyCode = code;
    const SignInAnswer answer = co_await LoginManager::Login(AppConfig::VRDPASSChannelId(), form);
    if (!self)
        co_return;
    UnLock(false);
    if (answer.IsAuthSuccess()) {
        // The channel is set only after a success, so a failed registration leaves the previous
        // one in place. Destroy comes last, when the form has nothing more to do.
        LoginManager::LoginEnd(answer, form);
        LoginManager::SetChannel(AppConfig::VRDPASSChannelId());
        Toast("str_login_register_success");
        Destroy();
    } else {
        ShowFailure(answer);
    }
}

// Success here signs nobody in: there is no LoginEnd, and the player enters the new password on
// the channel screen. After a failure the form stays, unlocked, with what was typed.
Routine UILoginRegisterOrForget::ResetPasswordCoro(std::string mail, std::string password, std::string code)
{
    const tessel::Ref self = this;
    const AccountAnswer answer = co_await AuthHelper::ResetPasswordWithVerifyCode(mail, code, "", password, "{}");
    if (!self)
        co_return;
    UnLock(false);
    if (answer.retCode == 0) {
        Toast("str_login_chage_password_success");
        BackToChannels();
    } else {
        ShowFailure(answer);
    }
}
