/*
 * Builds the main screen, takes it down again and keeps the input lock. OnInit prepares the
 * portal's root, the panels and the helpers, and OnDestroy gives back what would outlast the
 * screen. LockUI and UnLockUI count levels, so overlapping requests can share one lock. The handle
 * in mLockTimer belongs to the whole lock: its routine shows the busy panel after half a second,
 * and LimitLock compares the handle to learn whether its lock is still the present one.
 */
#include "src/login/screens/main/ui_login_main.h"

#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/time/time_helper.h"
#include "src/gamenative/orrinvale.h"
#include "src/login/account/auth_helper.h"
#include "src/login/login_road.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/resource/settings/build_number.h"
#include "src/ui/core/ui_helper.h"

void UILoginMain::OnInit()
{
    SetRootActive(true);
    CreatePortalRoot();
    InitPanels();
    m_LoginConsent.Init();
    m_StartGameConsent.Init();
    m_Movie.Init();
    RefreshResVersionInfo();
    // Subscribed last, so that events find the panels, toggles and movie already set up. OnDestroy
    // takes this subscription as the sign that set-up was done.
    EventManager::Instance()->Subscribe(LoginEventArgs::EventId, {this, &UILoginMain::LoginEventHandler});
}

void UILoginMain::OnDestroy()
{
    const EventManager::Handler handler(this, &UILoginMain::LoginEventHandler);
    if (!EventManager::Instance()->Check(LoginEventArgs::EventId, handler)) // it was never built
        return;
    EventManager::Instance()->Unsubscribe(LoginEventArgs::EventId, handler);
    LoginRoad::End(); // nobody sees its steps any more
    m_Notice.StopListening();
    UnLockUI(true); // the root outlives this screen, and the next one must hear taps
    ActiveUILoginOVRoot(false);
}

void UILoginMain::SetRootActive(bool active)
{
    UIView::SetActive(RootCanvas(), active);
}

// The portal keeps its windows below this root, also those that the game opens later: all main screens share one.
void UILoginMain::CreatePortalRoot()
{
    static tessel::Ref<tessel::SceneObject> s_Root;
    // The root is looked up once and shared by later main screens. If the object is gone, the Ref
    // is empty and the lookup runs again.
    if (!s_Root)
        s_Root = UIHelper::GetGameObject(UILoginUIName::UILoginOVRoot);
    m_UILoginOVRoot = s_Root;
    if (!s_Root)
        return;
    // The root leaves its parent and is kept across scenes, so that it can outlive this screen as
    // the static Ref expects.
    s_Root->GetTransform()->SetParent(nullptr);
    s_Root->KeepAcrossScenes();
    ActiveUILoginOVRoot(false);
    const tessel::Transform* windows = s_Root->GetTransform()->Find("m_OV_UI_Root");
    Orrinvale::SetUIRoot(windows ? windows->GetOwner() : nullptr);
}

void UILoginMain::RefreshResVersionInfo()
{
    using BaseUtil::LogHelper, tessel::Format;
    SetLabel("Version", Format("App v{0}\nRes v{1}", EngineGameHelper::CurrentAppVersion(),
                               EngineGameHelper::CurrentResVersion()));
    const std::string app = BuildNumber::AppBuildNumber, res = BuildNumber::ResBuildNumber();
    LogWrapper::LogInfo(Format("[BuildNumber] App No:{0},Res No:{1}", app, res));
    // With logging at None the label is emptied, so players do not see the build numbers.
    SetLabel("BuildNumber",
             LogHelper::LogLevel == LogHelper::Level::None ? "" : Format("App No:{0}\nRes No:{1}", app, res));
}

void UILoginMain::ShowTips(const std::string& title, const std::string& des, bool isShowLeftBtn,
                           const std::string& leftBtnName, Action leftBtnCallback, const std::string& rightBtnName,
                           Action rightBtnCallback)
{
    // If the dialog cannot be created, neither callback is called.
    if (auto* tips = CreateUI<UILoginTips>())
        tips->SetMessage(title, des, isShowLeftBtn, leftBtnName, std::move(leftBtnCallback), rightBtnName,
                         std::move(rightBtnCallback), UILoginTips::kMiddleCentre);
}

void UILoginMain::CloseAllUI()
{
    using Name = UILoginUIName;
    for (const char* name :
         {Name::UILoginProtocol, Name::UILoginRegisterOrForget, Name::UILoginSelectChannel, Name::UILoginSelectCountry,
          Name::UILoginSelectZone, Name::UILoginTips, Name::UILoginEEA, Name::UILoginParentMail})
        for (const auto& screen : GetUI(name))
            DestroyUI(screen.Get());
}

void UILoginMain::CloseSelf()
{
    DestroyAll(); // what stayed below the hidden root would show again in the next login
    Destroy();
    SetRootActive(false);
}

void UILoginMain::LockUI()
{
    ++mLockCount;
    // Only the first lock starts the timer. A second lock 0.3 seconds later does not put off the
    // busy panel, which still comes at 0.5.
    if (!mLockTimer && mUIView)
        mLockTimer = mUIView->StartRoutine(LockTimer());
    SetInputEnabled(false);
}

void UILoginMain::UnLockUI(bool force)
{
    // From a count of 2, the first unforced call leaves 1 and returns, and the second reaches 0
    // and unlocks. One call too many gives -1, which falls through and is set back to 0, so the
    // next lock counts right. A forced call skips the countdown.
    if (!force && --mLockCount > 0)
        return;
    mLockCount = 0;
    // Emptying the handle also tells a waiting LimitLock that its lock has ended.
    tessel::Component::StopRoutine(std::exchange(mLockTimer, nullptr));
    HideBusy();
    SetInputEnabled(true);
}

// The event system of the boot scene takes over meanwhile, and serves the hot update's screen.
void UILoginMain::SetInputEnabled(bool enabled)
{
    // The raycaster and the event system are switched together, and a missing canvas or raycaster
    // is passed over.
    if (auto* raycaster = RootCanvas() ? RootCanvas()->Get<tessel::Raycaster>() : nullptr)
        raycaster->SetEnabled(enabled);
    Show("EventSystem", enabled);
}

tessel::Routine UILoginMain::LockTimer()
{
    co_await tessel::RealSeconds(0.5f);
    ShowBusy();
}

// The parameters are taken by value because the coroutine goes on after the caller's arguments are
// gone. Call LockUI first: without a lock the handle is empty, and the routine ends after one
// frame without telling anyone.
tessel::Routine UILoginMain::LimitLock(std::string awaited, Action tell)
{
    using BaseUtil::TimeHelper;
    const tessel::RoutineHandle lock = mLockTimer; // every lock has its own
    const int64_t start = TimeHelper::NowSeconds();
    // The limit itself still counts as waiting: with a start at 100 and a limit of 10 seconds, 110
    // goes on and 111 ends the loop.
    while (TimeHelper::NowSeconds() - start <= AuthHelper::TimeOutSec) {
        co_await tessel::NextFrame{};
        // An unlock and a new lock between two frames leave another handle here, so an old limit
        // cannot end a newer lock.
        if (!lock || mLockTimer != lock)
            co_return;
    }
    LogWrapper::LogError("[QOVA] " + awaited + " has not answered");
    // The lock is lifted before `tell`, so that the player can tap whatever it shows.
    UnLockUI(true);
    tell();
}

void UILoginMain::ShowBusy()
{
    // Moved behind its siblings in order, so that the panel is drawn above them.
    UIHelper::SetAsLastSibling(Part("LockPanel"));
    Show("LockPanel", true);
}
