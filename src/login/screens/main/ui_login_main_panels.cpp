// UILoginMain: the login panel and the start panel.
#include "engine/core/log.h"
#include "engine/ui/widgets/input_field.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/login_road.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/login/ui_login_controller.h"
#include "src/net/message/bulletin_zone_info.h"

// Starts from a blank screen: each panel is hidden until ShowLoginPanel or ShowStartGamePanel
// brings one up, while the logout button stays visible throughout both.
void UILoginMain::InitPanels()
{
    for (const char* name : {"MainUI", "LoginPanel", "StartGamePanel", "OpenId", "FictitiousTips", "LoginPrivacyPanel",
                             "StartGamePrivacyPanel"})
        Show(name, false);
    Show("LogoutBtn", true);
    OnRelease("LoginBtn", "LoginBtnClick", [] { LoginRoad::Begin(LoginStep::Zones); });
    // The last argument turns off the common click sound, because StartGameBtnOnClick plays a cue
    // of its own.
    OnRelease("StartGameBtn", "StartGameBtnClick", {this, &UILoginMain::StartGameBtnOnClick}, false);
    OnClick("LogoutBtn", LogoutBtnOnClick);
}

void UILoginMain::ShowLoginPanel()
{
    Show("MainUI", true);
    Show("LoginPanel", true);
    Show("StartGamePanel", false);
    m_Notice.Close();
    m_LoginConsent.Refresh();
}

void UILoginMain::ShowStartGamePanel()
{
    Show("MainUI", true);
    Show("StartGamePanel", true);
    Show("LoginPanel", false);
    m_StartGameConsent.Refresh();
    const auto zone = LoginManager::GetSelectZone();
    SetLabel("Country", zone ? zone->zone_name : "");
    // Must follow SetLabel, as it measures the text the label holds at that moment.
    MarkCut(Part<tessel::Text>("Country"));
    const bool asksForOpenId =
        LoginManager::IsSkipAuth() || LoginManager::IsSkipStateRegion() || LoginManager::IsOpenIdUI();
    Show("OpenId", asksForOpenId);
    // The field is looked up only when it is asked for, then filled with the stored OpenId so that
    // it need not be typed again.
    if (auto* field = asksForOpenId ? Part<tessel::InputField>("OpenId") : nullptr)
        field->SetText(tessel::ToUtf16(LocalDB::GetString(LoginKeyName::OpenIdTest, "")));
    if (auto* audio = MiddlewareAudioManager::Instance())
        audio->PlayRandomUIVoiceCue("vox_out_52_all.acb");
}

void UILoginMain::ShowLoginProtocolUI()
{
    m_LoginConsent.AskForMissing(LoginManager::AcceptPrivacyAndUser);
}

void UILoginMain::StartGameBtnOnClick()
{
    if (auto* audio = MiddlewareAudioManager::Instance())
        audio->PlayUIAcbCueAutoRelease("Sounds_ui_2juwai.acb", "ui_common_00");
    // Offline the right side is not evaluated, so CanStartGame is neither tested nor cleared and
    // no zone is saved.
    if (!IGameMain::Instance()->GetOffline() && !AcceptStart())
        return;
    // After a failed login the button tries the login again instead of going on to the update
    // check.
    if (UILoginController* controller = UILoginController::Instance(); controller->LoginFailure())
        controller->Login();
    else
        controller->CheckHotUpdate();
    tessel::Log::Write(tessel::LogKind::Message, "开始游戏");
}

bool UILoginMain::AcceptStart()
{
    m_Notice.Close();
    if (!LoginManager::CanStartGame)
        return false;
    // A template without this object counts as not showing it, so no OpenId is demanded then.
    if (IsShown("OpenId")) {
        const std::string openId = Typed("OpenId");
        if (openId.empty()) {
            ShowToast("****, fill in this OpenId");
            return false;
        }
        LoginManager::SetOpenIdEditor(openId);
    }
    // Cleared after the OpenId check: an empty field leaves the button usable for another try,
    // while a second press after a successful one stops at the test above.
    LoginManager::CanStartGame = false;
    LoginManager::SaveZone();
    ReportLogin("BeforeStartBtn");
    return true;
}

void UILoginMain::LogoutBtnOnClick()
{
    // Captures nothing, so it does not depend on this screen still being open when the player
    // confirms. The stored keys go before LoginOut runs.
    const auto logOut = [] {
        // What the game's scripts keep of the player.
        for (const char* key :
             {"SingleUserData", "m_char_info", "m_choose_painting", "CurMainDressUp", "MainDressUp", "placement_info"})
            LocalDB::Delete(key);
        LoginManager::LoginOut(true);
    };
    UILoginTips::Ask(GetString("str_login_logout_tips"), {"str_login_cancel_btn_name"},
                     {"str_login_confirm_btn_name", logOut});
}
