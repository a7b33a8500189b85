/*
 * Leads the player through the login as a chain of coroutines, from the movie to the start button.
 * Walk enters at a given step and awaits the later ones in turn, while AutorityLoginCoro signs in
 * to one chosen channel on its own. Both hold a Turn, which has to be tested after each wait,
 * because the road may have been ended meanwhile. A step that fails calls Stop and returns
 * normally; the Turn then keeps Walk from going further.
 */
#include "src/login/login_road.h"

#include "src/app/app_config.h"
#include "src/app/i_game_main.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/ui_login_controller.h"
#include "src/net/message/bulletin_zone_info.h"
#include "src/sdk/modules/qova_api.h"

using QOVA::QOVAAPI, QOVA::QOVAErrorCode;
using tessel::Routine;

namespace {

void TellOfNoZone()
{
    LogWrapper::LogWarning("[QOVA] there is no zone to sign in for");
    FireLoginToast("str_login_no_zone_tips");
}

} // namespace

void LoginRoad::Begin(LoginStep step)
{
    TaskManager::Instance()->StartTask(Walk(step, s_Roads.Take()));
}

void LoginRoad::AuthorityLoginTargetChannel(int32_t channelID, CustomAccountForm customAccountInfo)
{
    ReportLogin("SetChannel", {std::to_string(channelID)});
    TaskManager::Instance()->StartTask(AutorityLoginCoro(channelID, std::move(customAccountInfo), s_Roads.Take()));
}

void LoginRoad::End()
{
    s_Roads.End();
}

// The tests with <= let in a walk that began at that step or an earlier one, those with == only a
// walk that began right there. The order of the LoginStep values therefore decides which steps
// run, and moving one changes the road.
Routine LoginRoad::Walk(LoginStep from, Turn road)
{
    using enum LoginStep;
    if (IGameMain::Instance()->GetOffline()) { // it shows the start button, which needs no server
        FireLoginEvent(LoginEventType::ShowPU);
        co_return;
    }
    if (from == Movie)
        co_await PlayOP(road);
    if (road && from <= Consent)
        FireLoginEvent(LoginEventType::ShowPU);
    if (road && from <= Zones)
        co_await ReqZone(road);
    // Without authentication the portal is left out, but a zone still has to be chosen below.
    if (road && from <= SignIn && !LoginManager::IsSkipAuth()) {
        co_await OvInit(road);
        if (road)
            co_await OvAutoAuthority(road);
    }

    if (road && from == CachedAccount)
        co_await AutoAuthority(road);
    if (road && (from == CachedAccount || from == Deletion))
        co_await ReqDSRinfo(road);
    if (road && from == KeepAccount)
        co_await ReqDSRCancel(road);

    // A walk from Start has nothing left to ask and goes straight to the start button.
    if (road && from != Start)
        co_await OpenSelectZone(road);
    // Catches a road that ended in any step above, so that no start button appears after a
    // failure.
    if (!road)
        co_return;
    LogWrapper::LogInfo("[QOVA] CheckEndEnterGame");
    FireLoginEvent(LoginEventType::ShowStartGameUI);
    FireLoginEvent(LoginEventType::ShowNoticeDataUI);
}

void LoginRoad::Stop()
{
    // Ended before the event: listeners are served inside the firing call, and a road that one of
    // them begins in answer must not be ended here.
    End();
    FireLoginEvent(LoginEventType::CloseLock);
}

Routine LoginRoad::PlayOP(Turn road)
{
    const auto isSeen = [] { return LocalDB::GetInt(LoginKeyName::FirstLogin, 0) != 0; };
    if (isSeen() || LoginManager::IsSkipAuth())
        co_return;
    FireLoginEvent(LoginEventType::PlayOP);
    // OpUIEnd stores the key that isSeen reads. The test of road is needed as well, or a walk that
    // was ended during the movie would wait on for a key that may not come.
    tessel::Until isOver([=] { return !road || isSeen(); });
    co_await std::move(isOver);
}

Routine LoginRoad::ReqZone(Turn road)
{
    FireLoginEvent(LoginEventType::ReqZone);
    co_await LoginManager::ReqZoneInfo(); // it tells of a failure itself
    // Only an empty list stops the road; the error code alone does not.
    if (!road || !LoginManager::ZoneInfo.empty())
        co_return;
    Stop();
    // Code 0 with an empty list means that the request itself did not fail but brought no zones.
    // For the other codes the player has been told already, and a second message would be too
    // much.
    if (LoginManager::m_nErrorCode == 0)
        TellOfNoZone();
}

Routine LoginRoad::OvInit(Turn road)
{
    // IsInitOv stays true when the portal is closed elsewhere, so the portal itself is asked too.
    if (LoginManager::IsInitOv && Orrinvale::IsStarted()) // a script may have closed it
        co_return;
    LogWrapper::LogInfo("[QOVA] OvInit");
    const OVEventType event = co_await AuthHelper::RequestOvInit();
    if (!road)
        co_return;
    // GN_REPEAT says that the portal runs already, which is as good as a fresh start.
    if (event != OVEventType::GN_REPEAT && event != OVEventType::GN_READY) {
        LogWrapper::LogInfo("OvSDKCoro OvInit fail");
        Orrinvale::Close(); // or it would answer the next try with "runs already"
        Stop();
        FireLoginToast("str_login_portal_error_tips");
        co_return;
    }
    LogWrapper::LogInfo("[QOVA] OvInit true");
    LoginManager::IsInitOv = true;
    if (const auto current = QOVAAPI::GetAuthResult(); current && current->ChannelID == AppConfig::SAIchannelId()) {
        LogWrapper::LogInfo("[QOVA] OvInit ret.ChannelID == AppConfig.SAIchannelId");
        QOVAAPI::SetAccountInfo(AppConfig::SAIchannel(), AppConfig::SAIchannelId(), AppConfig::SAIlangType(),
                                AppConfig::SAIaccountPlatType());
    }
}

// Silently, else in the portal's window. That comes back until it has brought somebody with an id and a token.
Routine LoginRoad::OvAutoAuthority(Turn road)
{
    SignInAnswer answer;
    // Each round tries the silent way first, so after a failed window it is tried once more before
    // the window opens again. Only success or the end of the road leaves the loop.
    while (road && !answer.IsAuthSuccess()) {
        LogWrapper::LogInfo("[QOVA] OvAutoAuthority");
        FireLoginEvent(LoginEventType::OvSDK);
        answer = co_await AuthHelper::OvAutoAuth();
        if (!road || answer.IsAuthSuccess())
            break;
        LogWrapper::LogInfo("[QOVA] OpenOvUI");
        answer = co_await AuthHelper::OpenOvUI();
    }
    // The loop also ends with the road, and a late answer must not replace the account of a newer
    // login.
    if (road)
        LoginManager::InitAuth(answer);
}

Routine LoginRoad::OpenSelectZone(Turn road)
{
    FireLoginEvent(LoginEventType::OvDialogClose);
    LogWrapper::LogInfo("[QOVA] OpenSelectZone");
    const auto& zones = LoginManager::ZoneInfo;
    if (zones.empty()) {
        Stop();
        TellOfNoZone();
        co_return;
    }
    const bool asksAlways = LoginManager::IsSkipAuth() || LoginManager::IsSkipStateRegion();
    // -1 means no choice yet. It is also what GetRememberedZone gives for a zone that is no longer
    // listed, so the player is asked in that case too.
    LoginManager::UIZoneId = asksAlways ? -1 : LoginManager::GetRememberedZone();
    if (LoginManager::UIZoneId != -1)
        co_return;
    LogWrapper::LogInfo("[QOVA] OpenZoneUI");
    // A single zone is taken without showing the screen. It goes through CacheZoneId like a
    // player's choice, so the wait below is over at once.
    if (zones.size() == 1)
        LoginManager::CacheZoneId(zones.front()->id);
    else
        FireLoginEvent(LoginEventType::ShowSelectZone);
    tessel::Until isChosen([=] { return !road || LoginManager::UIZoneId != -1; });
    co_await std::move(isChosen);
}

Routine LoginRoad::AutoAuthority(Turn road)
{
    LogWrapper::LogInfo("[QOVA] AutoAuthority");
    ReportLogin("SetChannel", {std::to_string(LocalDB::GetInt(LoginKeyName::ChannelId, MCLC_NONE))});
    const SignInAnswer answer = co_await AuthHelper::AutoAuth();
    if (!road)
        co_return;
    if (answer.IsAuthSuccess()) {
        LogWrapper::LogDebug("AutoAuthority Success");
        LoginManager::InitAuth(answer);
        ReportLogin("PassVerify");
        co_return;
    }
    // Comes before the reasons are told apart, as no failure lets the walk go on to the deletion
    // check or the zones.
    Stop();
    if (answer.retCode == QOVAErrorCode::NETWORK_ERROR) { // the account may well be good
        LogWrapper::LogDebug("AutoAuthority QOVA.QOVAErrorCode.NETWORK_ERROR");
    } else {
        // The channel is given up and the player chooses again. After a network error it is kept,
        // so that a later try can use the same account.
        LoginManager::SetChannel(MCLC_NONE);
        FireLoginEvent(LoginEventType::ShowChannel);
    }
    // Having no cached account is normal for a new player, so it is logged without an error tip.
    if (answer.retCode == QOVAErrorCode::LOGIN_NO_CACHED_DATA)
        LogWrapper::LogDebug("AutoAuthority LOGIN_NO_CACHED_DATA");
    else
        UILoginController::Instance()->ShowErrorCodeTips(answer.retCode, answer.thirdCode);
    ReportLogin("FailVerify");
}

Routine LoginRoad::AutorityLoginCoro(int32_t channelID, CustomAccountForm customAccountInfo, Turn road)
{
    // The form is a by-value parameter and lives in the coroutine's frame, so it can be lent to
    // Login and is still there for LoginEnd after the wait.
    const SignInAnswer answer = co_await LoginManager::Login(channelID, customAccountInfo);
    if (!road)
        co_return;
    if (answer.IsAuthSuccess()) {
        // The account is taken over before the screens close and the channel is set, so listeners
        // of CloseUI already find the new login.
        LoginManager::LoginEnd(answer, customAccountInfo);
        FireLoginEvent(LoginEventType::CloseUI);
        LoginManager::SetChannel(channelID);
        ReportLogin("PassVerify");
    } else {
        Stop();
        UILoginController::Instance()->ShowErrorCodeTips(answer.retCode, answer.thirdCode);
        ReportLogin("FailVerify");
    }
}
