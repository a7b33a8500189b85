/*
 * Asks a parent for consent through LoginManager and then holds back further mails for a minute.
 * Send checks the typed address, passes it on and starts TimeDown, which shows the seconds left on
 * the button and makes Send return at once until they are over.
 */
#include "src/login/screens/compliance/ui_login_parent_mail.h"

#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/account/account_rules.h"

void UILoginParentMail::OnInit()
{
    OnClick("CancelBtn", {this, &UILoginParentMail::Cancel});
    OnClick("SendBtn", {this, &UILoginParentMail::Send});
    ReportLogin("ParentProcessMail");
}

void UILoginParentMail::Cancel()
{
    LoginManager::OpenAgeUI();
    Destroy();
}

void UILoginParentMail::Send()
{
    if (mTimeDowning)
        return;
    const std::string mail = Typed("Mail");
    // Checked before the countdown starts, so a mistyped address costs the player no waiting.
    if (!AccountRules::CheckMail(mail))
        return Toast(AccountRules::kMailFault);
    LoginManager::ComplianceSendEmail(mail, "");
    StartRoutine(TimeDown());
    ReportLogin("ParentProcessSetNameSendMail");
}

tessel::Routine UILoginParentMail::TimeDown()
{
    mTimeDowning = true;
    const std::function<void(int)> show = [this](int left) { SetLabel("RightName", std::to_string(left) + "s"); };
    co_await CountDown(60, show);
    mTimeDowning = false;
    SetLabel("RightName", GetString("str_login_send_btn_name"));
}
