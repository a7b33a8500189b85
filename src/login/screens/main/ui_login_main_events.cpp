// UILoginMain: what it shows for each event of the login.
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/login_road.h"
#include "src/login/screens/login_dialogs.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_protocol.h"

#include <algorithm>

using Type = LoginEventType;

// Turns one login event into what the screen shows. Offline handling comes first and may swallow
// the event, and types without a case go to ShowLoginDialog. The cast is to a reference, so
// arguments of another type throw std::bad_cast.
void UILoginMain::LoginEventHandler(const tessel::Value&, const BaseEventArgs& e)
{
    const auto& event = dynamic_cast<const LoginEventArgs&>(e);
    LogWrapper::LogInfo("[QOVA] LoginEventHandler:" + NameOf(event.EventType));
    if (HandleOffline(event.EventType))
        return;
    switch (event.EventType) {
    case Type::PlayOP:
        return m_Movie.PlayAudio(true);
    case Type::ShowVolumeControlUI:
        return Show("VolumeTips", true);
    case Type::ShowPU:
        return ShowLoginPanel();
    case Type::ShowStartGameUI:
        ShowStartGamePanel();
        return ReportLogin("LoginView");
    case Type::ShowNoticeDataUI:
        return m_Notice.ShowNoticeDataIfExist();

    // A server is asked, or the SDK.
    case Type::ReqZone:
    case Type::DSRReqInfo:
    case Type::DSRReqCancel:
        // Each of these events adds one level, which a later unlock has to give back.
        return LockUI();
    case Type::ShowAutoAuth:
        // Locked before the step begins, so that an answer arriving during the call finds a lock
        // to end.
        LockUI();
        return LoginRoad::Begin(LoginStep::CachedAccount);
    case Type::QueryUserLock:
        LockForCompliance();
        return LoginManager::QueryUserStatus();
    case Type::ShowEEA:
        return ShowEEATips();
    case Type::CloseLock:
        return UnLockUI(true);
    case Type::CloseUI:
        UnLockUI(true);
        return CloseAllUI();

    // The portal's windows
    case Type::OvSDK:
        // The lock comes before the root is shown, and OvDialogClose undoes both.
        LockForPortal();
        return ActiveUILoginOVRoot(true);
    case Type::OvDialogClose:
        UnLockUI(true);
        return ActiveUILoginOVRoot(false);
    default:
        return ShowLoginDialog(event);
    }
}

// Offline, whatever would need a server leads to the start panel.
bool UILoginMain::HandleOffline(LoginEventType type)
{
    constexpr Type online[] = {Type::ShowPU, Type::ReqZone, Type::ShowEEA, Type::OvSDK, Type::OvDialogClose};
    // Types outside the list are handled as when online, whatever the connection.
    if (std::ranges::count(online, type) == 0 || !IGameMain::Instance()->GetOffline())
        return false;
    // ShowPU leaves the lock as it is, while the others give back one level. With no lock held,
    // UnLockUI just sets the count back to zero.
    if (type != Type::ShowPU)
        UnLockUI(false);
    ShowStartGamePanel();
    return true;
}

// The portal's events end this lock: when its window opens, or when the player is signed in.
void UILoginMain::LockForPortal()
{
    // The lock must exist before LimitLock starts, because that routine remembers the present
    // handle and watches it.
    LockUI();
    StartRoutine(LimitLock("OvAutoAuthority: the account portal", [] { Toast("str_login_portal_error_tips"); }));
}

// Until LoginManager::OnComplianceResultEvent hears the answer.
void UILoginMain::LockForCompliance()
{
    LockUI();
    // If no answer comes in time, LimitLock lifts the whole lock first and then shows the failure.
    StartRoutine(LimitLock("the SDK's compliance service", [] { ShowFailure({}); }));
}

void UILoginMain::ShowEEATips()
{
    // Refusing leads back to the consent step, so the player can decide again.
    const auto disagree = [] {
        LoginRoad::Begin(LoginStep::Consent);
        ReportLogin("FailEEATrans");
    };
    // The lock is taken before the answer is sent, so that the reply has a lock to end, and
    // LimitLock covers a reply that does not come.
    const auto agree = [this] {
        LockForCompliance();
        LoginManager::SendEEAAgree(true);
        ReportLogin("PassEEATrans");
    };
    // All levels are dropped, as the terms below need the player's taps.
    UnLockUI(true);
    ReportLogin("EEATrans");
    // Without the terms screen neither choice is made, and no pass or fail is reported.
    if (auto* terms = CreateUI<UILoginProtocol>())
        terms->SetContent(GetString("str_login_eea_tips_title"), GetString("str_login_eea_tips_content"),
                          GetString("str_login_eea_tips_des"), disagree, agree);
}
