// UILoginMain: the login panel, the start panel, and the steps that run under the lock. Those are tasks, and outlive a
// screen that the scripts close.
#include "engine/core/log.h"
#include "engine/ui/widgets/input_field.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/gamenative/orrinvale.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/login/ui_login_controller.h"
#include "src/net/message/bulletin_zone_info.h"
#include "src/sdk/adapter/qova_base_result.h"

using QOVA::QOVAErrorCode;
using tessel::Routine;

void UILoginMain::InitPanels()
{
    for (const char* name : {"MainUI", "LoginPanel", "StartGamePanel", "OpenId", "FictitiousTips", "LoginPrivacyPanel",
                             "StartGamePrivacyPanel"})
        Show(name, false);
    Show("LogoutBtn", true);
    OnRelease("LoginBtn", "LoginBtnClick", [] { FireLoginEvent(LoginEventType::ReqZone); });
    OnRelease("StartGameBtn", "StartGameBtnClick", {this, &UILoginMain::StartGameBtnOnClick}, false);
    OnClick("LogoutBtn", LogoutBtnOnClick);
}

void UILoginMain::ShowLoginPanel()
{
    Show("MainUI", true);
    Show("LoginPanel", true);
    Show("StartGamePanel", false);
    RefreshConsent(kLoginConsent);
    FireLoginEvent(LoginEventType::ReqZone);
}

void UILoginMain::ShowStartGamePanel()
{
    Show("MainUI", true);
    Show("StartGamePanel", true);
    Show("LoginPanel", false);
    RefreshConsent(kStartGameConsent);
    const auto zone = LoginManager::GetSelectZone();
    SetLabel("Country", zone ? zone->zone_name : "");
    const bool asksForOpenId =
        LoginManager::IsSkipAuth() || LoginManager::IsSkipStateRegion() || LoginManager::IsOpenIdUI();
    Show("OpenId", asksForOpenId);
    if (auto* field = asksForOpenId ? Part<tessel::InputField>("OpenId") : nullptr)
        field->SetText(tessel::ToUtf16(LocalDB::GetString(LoginKeyName::OpenIdTest, "")));
    if (auto* audio = MiddlewareAudioManager::Instance())
        audio->PlayRandomUIVoiceCue("vox_out_52_all.acb");
}

void UILoginMain::StartGameBtnOnClick()
{
    if (auto* audio = MiddlewareAudioManager::Instance())
        audio->PlayUIAcbCueAutoRelease("Sounds_ui_2juwai.acb", "ui_common_00");
    if (!IGameMain::Instance()->GetOffline() && !AcceptStart())
        return;
    if (UILoginController* controller = UILoginController::Instance(); controller->LoginFailure())
        controller->Login();
    else
        controller->CheckHotUpdate();
    tessel::Log::Write(tessel::LogKind::Message, "开始游戏");
}

bool UILoginMain::AcceptStart()
{
    showNoticeOpen = false;
    if (!LoginManager::CanStartGame)
        return false;
    if (IsShown("OpenId")) {
        const std::string openId = Typed("OpenId");
        if (openId.empty()) {
            ShowToast("****, fill in this OpenId");
            return false;
        }
        LoginManager::SetOpenIdEditor(openId);
    }
    LoginManager::CanStartGame = false;
    LoginManager::SaveZone();
    ReportLogin("BeforeStartBtn");
    return true;
}

void UILoginMain::LogoutBtnOnClick()
{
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

void UILoginMain::RequestZoneInfo()
{
    LockUI();
    TaskManager::Instance()->StartTask(RequestZoneInfoCoro());
}

Routine UILoginMain::RequestZoneInfoCoro()
{
    const tessel::Ref self = this;
    co_await LoginManager::ReqZoneInfo();
    if (!self)
        co_return;
    LoginManager::CheckChannel();
    UnLockUI(false);
}

Routine UILoginMain::AutoAuthority()
{
    const tessel::Ref self = this;
    LockUI();
    ReportLogin("SetChannel", {std::to_string(LocalDB::GetInt(LoginKeyName::ChannelId, MCLC_NONE))});
    co_await LoginManager::AutoAuthority();
    if (!self)
        co_return;
    UnLockUI(false);
    if (LoginManager::LoginRet()) {
        LogWrapper::LogDebug("AutoAuthority Success");
        ReportLogin("PassVerify");
        FireLoginEvent(LoginEventType::DSRReqInfo);
        co_return;
    }
    const auto failure = LoginManager::LoginFailRet();
    if (failure && failure->RetCode == QOVAErrorCode::NETWORK_ERROR) { // the account may well be good
        LogWrapper::LogDebug("AutoAuthority QOVA.QOVAErrorCode.NETWORK_ERROR");
    } else if (failure) {
        LoginManager::SetChannel(MCLC_NONE);
        FireLoginEvent(LoginEventType::ShowChannel);
    }
    if (failure && failure->RetCode == QOVAErrorCode::LOGIN_NO_CACHED_DATA)
        LogWrapper::LogDebug("AutoAuthority LOGIN_NO_CACHED_DATA");
    else
        ShowFailure();
    ReportLogin("FailVerify");
}

Routine UILoginMain::RequestStateInfo()
{
    const tessel::Ref self = this;
    LockUI();
    co_await LoginManager::RequestLBS();
    if (self)
        co_await LoginManager::ReqDSRinfo();
    if (self)
        UnLockUI(false);
}

Routine UILoginMain::RequestDSRCancel()
{
    const tessel::Ref self = this;
    LockUI();
    co_await LoginManager::ReqDSRCancel();
    if (self)
        UnLockUI(false);
}

// The portal's events end this lock: when its window opens, or when the player is signed in.
Routine UILoginMain::OvSDK()
{
    const tessel::Ref self = this;
    const auto tell = [] { Toast("str_login_portal_error_tips"); };
    LockUI();
    if (!LoginManager::IsInitOv) {
        co_await LoginManager::OvInit();
        if (!self)
            co_return;
        if (!LoginManager::LoginRet()) {
            LogWrapper::LogInfo("OvSDKCoro OvInit fail");
            Orrinvale::Close(); // or it would answer the next try with "runs already"
            UnLockUI(true);
            tell();
            co_return;
        }
    }
    mUIView->StartRoutine(LimitLock("OvAutoAuthority: the account portal", tell));
    ActiveUILoginOVRoot(true);
    LoginManager::OvAutoAuthority();
}
