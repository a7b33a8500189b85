// UILoginMain: what it does for each event of the login.
#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/account/ui_login_delete_acount.h"
#include "src/login/screens/account/ui_login_select_channel.h"
#include "src/login/screens/compliance/ui_login_eea.h"
#include "src/login/screens/compliance/ui_login_korea.h"
#include "src/login/screens/compliance/ui_login_parent_mail.h"
#include "src/login/screens/compliance/ui_login_select_country.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_protocol.h"
#include "src/login/screens/ui_login_select_zone.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/login/ui_login_controller.h"
#include "src/sdk/adapter/qova_codes.h"

#include <algorithm>

using Type = LoginEventType;

namespace {

int32_t Days(int32_t seconds)
{
    return std::max(1, seconds / 86400);
}

void FireReqZone()
{
    FireLoginEvent(Type::ReqZone);
}

} // namespace

void UILoginMain::LoginEventHandler(const tessel::Value&, const BaseEventArgs& e)
{
    const auto& event = dynamic_cast<const LoginEventArgs&>(e);
    LogWrapper::LogInfo("[QOVA] LoginEventHandler:" + NameOf(event.EventType));
    if (HandleOffline(event.EventType))
        return;
    switch (event.EventType) {
    // The main road
    case Type::PlayOP:
        PlayAudio(true);
        break;
    case Type::ShowPU:
        ShowLoginPanel();
        break;
    case Type::ReqZone:
        RequestZoneInfo();
        break;
    case Type::ErrorMessageBox:
        DoErrorMessage(event);
        break;
    case Type::OvSDK:
        TaskManager::Instance()->StartTask(OvSDK());
        break;
    case Type::CloseLock:
        UnLockUI(true);
        break;
    case Type::OvDialogClose:
        UnLockUI(true);
        ActiveUILoginOVRoot(false);
        break;
    case Type::ShowSelectZone:
        ReportLogin("SelZone");
        CreateUI<UILoginSelectZone>();
        break;
    case Type::ShowStartGameUI:
        ShowStartGamePanel();
        ReportLogin("LoginView");
        break;
    case Type::ShowNoticeDataUI:
        ShowNoticeDataIfExist();
        break;

    // Channels and the deletion of an account
    case Type::ShowAutoAuth:
        TaskManager::Instance()->StartTask(AutoAuthority());
        break;
    case Type::ShowChannel:
        CreateUI<UILoginSelectChannel>();
        break;
    case Type::DSRReqInfo:
        TaskManager::Instance()->StartTask(RequestStateInfo());
        break;
    case Type::DSRShowUI:
        ShowDeleteAccount(event.Seconds);
        break;
    case Type::DSRReqCancel:
        TaskManager::Instance()->StartTask(RequestDSRCancel());
        break;
    case Type::CloseDeleteAcountUI:
        DestroyUI(mDeleteAcountUI.Get());
        break;

    // Region and age
    case Type::ShowStateRegion:
        ReportLogin("SelRegion");
        CreateUI<UILoginSelectCountry>();
        break;
    case Type::ShowKorea:
        UnLockUI(true);
        CreateUI<UILoginKorea>();
        break;
    case Type::ShowEEA:
        UnLockUI(true);
        ReportLogin("EEATrans");
        ShowEEATips();
        break;
    case Type::QueryUserLock:
        LockForCompliance();
        LoginManager::QueryUserStatus();
        break;
    case Type::ShowAge:
        UnLockUI(true);
        ReportLogin("SetBirth");
        CreateUI<UILoginEEA>();
        break;
    case Type::ShowAskAdult:
        ShowAskAdult();
        break;
    case Type::ShowMinorUI:
        UILoginTips::Tell(GetString("str_login_minor_tips_des"), {"str_login_minor_tips_btn_name"});
        break;
    case Type::ShowRefuse:
        UILoginTips::Tell(tessel::Format(GetString("str_login_refuse_tips_des"), Days(event.Seconds)),
                          {"str_login_refuse_tips_btn_name"});
        break;
    case Type::ShowAuthMail:
        CreateUI<UILoginParentMail>();
        break;
    case Type::ShowAuthingMail:
        ShowAuthingMail();
        break;
    case Type::ShowSelfAuth:
        ShowSelfAuth();
        break;
    case Type::CloseUI:
        UnLockUI(true);
        CloseAllUI();
        break;

    // Others
    case Type::ShowToastError:
        ShowToast(event.ErrorMsg);
        break;
    case Type::ShowVolumeControlUI:
        Show("VolumeTips", true);
        break;
    case Type::ShowBindUserDataUI:
        CheckShowBindUserDataUI();
        break;
    case Type::ShowBindUserDataConfirmUI:
        ShowBindUserDataConfirmUI();
        break;
    case Type::ShowLoginMethodErrorUI:
        UILoginTips::Tell(GetString("str_login_method_error_tip"),
                          {"str_login_confirm_btn_name", EngineGameHelper::QuitApp});
        break;
    case Type::Invalid:
    case Type::CloseLaunchUI:
        break;
    }
}

// Offline, whatever would need a server leads to the start panel.
bool UILoginMain::HandleOffline(LoginEventType type)
{
    constexpr Type online[] = {Type::ShowPU, Type::ReqZone, Type::ShowEEA, Type::OvSDK, Type::OvDialogClose};
    if (std::ranges::count(online, type) == 0 || !IGameMain::Instance()->GetOffline())
        return false;
    if (type != Type::ShowPU)
        UnLockUI(false);
    ShowStartGamePanel();
    return true;
}

void UILoginMain::ShowTips(const std::string& title, const std::string& des, bool isShowLeftBtn,
                           const std::string& leftBtnName, Action leftBtnCallback, const std::string& rightBtnName,
                           Action rightBtnCallback)
{
    if (auto* tips = CreateUI<UILoginTips>())
        tips->SetMessage(title, des, isShowLeftBtn, leftBtnName, std::move(leftBtnCallback), rightBtnName,
                         std::move(rightBtnCallback), UILoginTips::kMiddleCentre);
}

void UILoginMain::DoErrorMessage(const LoginEventArgs& args)
{
    const auto* error = dynamic_cast<const MErrorEventArgs*>(&args);
    const std::string code = tessel::Format("[{0}, {1}]", 1, error ? -error->GetErrorParam() : 0);
    UILoginTips::Ask(GetString("str_login_server_error_tips") + code, {"str_login_cancel_btn_name"},
                     {"str_login_server_error_tips_btn_name", {this, &UILoginMain::RequestZoneInfo}});
}

void UILoginMain::ShowDeleteAccount(int32_t seconds)
{
    DestroyUI(mDeleteAcountUI.Get()); // nobody could close it any more
    auto* screen = CreateUI<UILoginDeleteAcount>();
    mDeleteAcountUI = screen;
    if (screen)
        screen->SetData(Days(seconds));
}

// Until LoginManager::OnComplianceResultEvent hears the answer.
void UILoginMain::LockForCompliance()
{
    const auto tell = [] { UILoginController::Instance()->ShowErrorCodeTips(QOVA::QOVAErrorCode::NETWORK_ERROR, 0); };
    LockUI();
    mUIView->StartRoutine(LimitLock("the SDK's compliance service", tell));
}

void UILoginMain::ShowEEATips()
{
    const auto disagree = [this] {
        ShowLoginPanel();
        ReportLogin("FailEEATrans");
    };
    const auto agree = [this] {
        LockForCompliance();
        LoginManager::SendEEAAgree(true);
        ReportLogin("PassEEATrans");
    };
    if (auto* terms = CreateUI<UILoginProtocol>())
        terms->SetContent(GetString("str_login_eea_tips_title"), GetString("str_login_eea_tips_content"),
                          GetString("str_login_eea_tips_des"), disagree, agree);
}

void UILoginMain::ShowAskAdult()
{
    UILoginTips::Ask(GetString("str_login_ask_adult_tips_des"),
                     {"str_login_ask_adult_tips_no_btn_name", [] { LoginManager::SendSetAdulthood(false); }},
                     {"str_login_ask_adult_tips_yes_btn_name", [] { LoginManager::SendSetAdulthood(true); }});
}

void UILoginMain::ShowAuthingMail()
{
    UILoginTips::Ask(GetString("str_login_authing_mail_tips_des"), {"str_login_authing_mail_tips_no_btn_name"},
                     {"str_login_authing_mail_tips_yes_btn_name", [] { CreateUI<UILoginParentMail>(); }});
}

void UILoginMain::ShowSelfAuth()
{
    const auto confirm = [] {
        Toast("str_login_auth_success");
        LoginManager::SetSelfAtuh(true);
    };
    UILoginTips::Ask(GetString("str_login_self_auth_tips"),
                     {"str_login_self_auth_cancel_btn", [] { LoginManager::SetSelfAtuh(false); }},
                     {"str_login_self_auth_confirm_btn", confirm});
}

void UILoginMain::CheckShowBindUserDataUI()
{
    LogWrapper::LogInfo("[QOVA] CheckShowBindUserDataUI");
    if (LoginManager::CheckUserEnterGame())
        FireReqZone();
    else
        ShowBindUserDataUI();
}

void UILoginMain::ShowBindUserDataUI()
{
    const auto confirm = [] { FireLoginEvent(Type::ShowBindUserDataConfirmUI); };
    if (auto* tips = CreateUI<UILoginTips>())
        tips->SetMessage(GetString("str_login_sync_title"), GetString("str_login_sync_content"), true,
                         GetString("str_login_new_game"), FireReqZone, GetString("str_login_mobile_sync"), confirm,
                         UILoginTips::kMiddleLeft);
}

void UILoginMain::ShowBindUserDataConfirmUI()
{
    UILoginTips::Ask(GetString("str_login_bind_confirm_content"), {"str_login_not_bind", ShowBindUserDataUI},
                     {"str_login_has_bind", FireReqZone});
}
