/*
 * Wires the sign-in screen and turns each choice into a login request. Provider buttons come from
 * a table that joins a widget name, a channel number and a test of whether it is offered; mail and
 * password are put into a form and checked first. Both ways meet in AuthorityLogin, which locks
 * and hands over to LoginRoad. Registering or resetting a password leads to one shared screen that
 * takes the place of this one.
 */
#include "src/login/screens/account/ui_login_select_channel.h"

#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/login_road.h"
#include "src/login/screens/account/account_rules.h"
#include "src/login/screens/account/ui_login_register_or_forget.h"

namespace {

struct ChannelButton {
    const char* m_Name; // its label is called that + "Name"
    int32_t m_Channel;
    // A function rather than a value, so the answer is taken when the screen opens and not when
    // this table is built.
    bool (*m_IsOffered)();
};
constexpr ChannelButton kChannelButtons[] = {
    {"Guest", MCLC_GUEST, LoginManager::ShowBtnGuest},
    {"Apple", MCLC_APPLE, LoginManager::ShowBtnApple},
    {"Twitter", MCLC_TWITTER, LoginManager::ShowBtnTwitter},
    {"Facebook", MCLC_FACEBOOK, LoginManager::ShowBtnFacebook},
    {"Line", MCLC_LINE, LoginManager::ShowBtnLine},
    {"Google", MCLC_GOOGLE_PLAY, LoginManager::ShowBtnGoogle},
    {"DMM", MCLC_DMM, LoginManager::ShowBtnDMM},
};

} // namespace

void UILoginSelectChannel::OnInit()
{
    OnClick("RegisterBtn", [this] { OpenRegisterOrForget(true); });
    OnClick("ForgetPasswordBtn", [this] { OpenRegisterOrForget(false); });
    OnRelease("EnterGameBtn", "Click", {this, &UILoginSelectChannel::OnEnterGameBtnOnClick});
    for (const ChannelButton& button : kChannelButtons) {
        OnClick(button.m_Name, [this, channel = button.m_Channel] { ChannelBtnOnClick(channel); });
        Show(button.m_Name, button.m_IsOffered());
        // With this bulletin on, the captions are hidden as well, for example "GuestName" beside
        // "Guest"; the buttons keep the state set just before.
        if (EngineGameHelper::EnableAppleVerifyBulletin())
            Show(std::string(button.m_Name) + "Name", false);
    }
    ReportLogin("SelChannel");
}

void UILoginSelectChannel::OpenRegisterOrForget(bool isRegister)
{
    ReportLogin(isRegister ? "RegBtn" : "ForgetPwdBtn");
    // This screen goes only when the next one exists. If none could be made, the player stays here
    // and may press again.
    if (auto* screen = CreateUI<UILoginRegisterOrForget>()) {
        screen->SetPanelType(isRegister);
        Destroy();
    }
}

void UILoginSelectChannel::OnEnterGameBtnOnClick()
{
    const auto form = std::make_shared<AuthQOVACustomAccountInfo>();
    form->authType = AuthQOVACustomAccountType::AUTH_WITH_PASS;
    form->account = Typed("Mail");
    form->password = Typed("Password");
    // A null result means that both entries pass. A fault ends here, before the lock is taken and
    // before anything is sent.
    if (const char* fault = AccountRules::FaultOf(form->account, form->password))
        return Toast(fault);
    AuthorityLogin(AppConfig::VRDPASSChannelId(), form);
    ReportLogin("EnterByMail", {form->account, LoginManager::OpenId});
}

void UILoginSelectChannel::ChannelBtnOnClick(int32_t channelID)
{
    AuthorityLogin(channelID, nullptr);
    if (channelID == MCLC_GUEST)
        ReportLogin("GuestMode");
}

void UILoginSelectChannel::AuthorityLogin(int32_t channelID, CustomAccountForm customAccountInfo)
{
    // Locked before the request goes out; nothing in this class takes the lock off again.
    Lock();
    LoginRoad::AuthorityLoginTargetChannel(channelID, std::move(customAccountInfo));
}
