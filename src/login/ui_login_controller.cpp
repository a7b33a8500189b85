#include "src/login/ui_login_controller.h"

#include "engine/data/text.h"
#include "engine/scene/engine.h"
#include "src/app/i_game_main.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/texts/error_tip.h"

using tessel::Routine;

namespace {

constexpr float kScriptsPatience = 10; // seconds; they start in the frame after the hot update, or never

// The boot component starts them when it has seen that the hot update is ready.
Routine WaitForScripts()
{
    const auto areComing = [] {
        return IGameMain::Instance() && IGameMain::Instance()->State() == EGameMainState::CheckHotUpdate;
    };
    tessel::RealSeconds patience(kScriptsPatience);
    while (areComing() && !patience.IsOver(1))
        co_await tessel::NextFrame{};
}

} // namespace

UILoginController* UILoginController::Instance()
{
    if (!mInstance)
        tessel::Engine::AtStop([spare = std::make_shared<UILoginController>()] { spare->Dispose(); });
    return mInstance;
}

UILoginController::~UILoginController()
{
    if (mInstance == this)
        mInstance = nullptr;
}

void UILoginController::OnInit()
{
    mStringTable.emplace();
    mUILoginMain = new UILoginMain;
    if (mUILoginMain->Init())
        return LoginManager::Init();
    // Nothing can be shown. The state lets the scripts, should they run, open the login once more.
    ShowToast(Get("str_login_screen_error_tips"));
    mStringTable.reset();
    LoginManager::UIState = LoginUIState::Close;
}

void UILoginController::OnDispose()
{
    if (mUILoginMain) {
        mUILoginMain->Destroy();
        LoginManager::Dispose();
    }
    mStringTable.reset();
    if (mInstance == this)
        mInstance = nullptr;
}

void UILoginController::CloseLoginUI()
{
    if (!mUILoginMain)
        return;
    mUILoginMain->CloseSelf();
    LoginManager::Dispose();
    mStringTable.reset();
    mLoginFailure = false; // not before: a player who taps once more may still be signing in at the game's server
}

void UILoginController::CloseLaunchUI()
{
    FireLoginEvent(LoginEventType::CloseLaunchUI);
}

void UILoginController::CheckHotUpdate()
{
    Lock();
    TaskManager::Instance()->StartTask(StartHotUpdate());
}

void UILoginController::Login()
{
    TaskManager::Instance()->StartTask(EnterWithoutHotUpdate());
}

void UILoginController::OnHotUpdateFinish(bool)
{
    TaskManager::Instance()->StartTask(EnterAfterHotUpdate());
}

Routine UILoginController::StartHotUpdate()
{
    if (mUILoginMain)
        mUILoginMain->ShowBusy();
    co_await tessel::NextFrame{};
    Continue();
}

// Scripts may close the login at any time, and open another: each step below is for the screen that was locked.
Routine UILoginController::EnterAfterHotUpdate()
{
    const auto screen = mUILoginMain;
    co_await tessel::NextFrame{};
    co_await WaitForScripts();
    if (screen) {
        screen->RefreshResVersionInfo();
        screen->HideBusy();
    }
    EnterGame();
    if (screen)
        screen->UnLockUI(false);
}

Routine UILoginController::EnterWithoutHotUpdate()
{
    const auto screen = mUILoginMain;
    if (screen) {
        screen->LockUI();
        screen->ShowBusy();
    }
    co_await tessel::NextFrame{};
    EnterGame();
    if (screen) {
        screen->HideBusy();
        screen->UnLockUI(false);
    }
}

void UILoginController::EnterGame()
{
    LoginManager::CanStartGame = true;
    ReportLogin("AfterStartBtn");
    const std::string failure = Get("str_login_enter_game_error_tips"); // the scripts may drop the table, then fail
    if (LoginManager::EnterGame())
        return;
    ShowToast(failure);
    CloseLaunchUI(); // it hides the start button
    mLoginFailure = true;
}

void UILoginController::Lock()
{
    if (mUILoginMain)
        mUILoginMain->LockUI();
}

void UILoginController::UnLock(bool force)
{
    if (mUILoginMain)
        mUILoginMain->UnLockUI(force);
}

void UILoginController::ShowToast(const std::string& msg)
{
    if (csUIManager)
        csUIManager->ShowToast(msg);
    else
        LogWrapper::LogError("[QOVA] there is no toast for: " + msg);
}

void UILoginController::ShowErrorCodeTips(int32_t retCode, int32_t thirdCode)
{
    if (const auto tip = ErrorTip::For(retCode, thirdCode))
        ShowToast(tessel::Format(Get(tip->m_Key), tip->m_Number));
}

void FireLoginToast(const std::string& key)
{
    FireLoginEvent(LoginEventArgs(LoginEventType::ShowToastError, UILoginController::Instance()->Get(key)));
}
