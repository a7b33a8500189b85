/*
 * Starts, resets and ends the login's shared state, keeps the player's consent in the local store
 * and hands over to the scripts when the game begins. Init registers the observers and calls
 * LoginStart, which clears the state before it begins the road at the movie. AcceptPrivacyAndUser
 * begins a road at the zones. Forget undoes it all, and ends the road first.
 */
#include "src/login/login_manager.h"

#include "engine/data/calendar.h"
#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_key_name.h"
#include "src/login/login_road.h"
#include "src/luahost/script_manager.h"

using tessel::DateTime;

namespace {

PrivacyUserType StoredConsent(const char* key)
{
    const int32_t stored = LocalDB::GetInt(key, -1);
    // -1 is the default for an absent key and so means never answered; 0 is a refusal, and any
    // other number counts as consent.
    return stored == -1 ? PrivacyUserType::UnDB : stored == 0 ? PrivacyUserType::No : PrivacyUserType::Yes;
}

void StoreConsent(const char* key, PrivacyUserType answer)
{
    // An unanswered consent is not written, so the key stays absent, or keeps its earlier answer.
    if (answer != PrivacyUserType::UnDB)
        LocalDB::SetInt(key, answer == PrivacyUserType::Yes);
}

void StoreConsentTime()
{
    LocalDB::SetString(LoginKeyName::LoginPUTime, tessel::Format("{0:yyyy-MM-dd HH:mm:ss}", DateTime::Now()));
}

bool HasExpired(const std::string& consentTime)
{
    const auto given = tessel::Calendar::Parse(consentTime);
    if (!given)
        LogWrapper::LogInfo("[QOVA] GetPrivacyAndUser time error");
    // A time that cannot be read counts as expired. Whole seconds are compared: with a limit of
    // 60, 59.9 seconds count as 59 and still hold, while 60 have expired.
    return !given || (DateTime::Now().m_Ticks - given->m_Ticks) / DateTime::kTicksPerSecond >= AppConfig::PUDBTime();
}

// Leaves UIState and ZoneInfo alone: LoginStart and Forget set the state themselves after this,
// and Forget also empties the list.
void ResetState()
{
    using M = LoginManager;
    M::IsInitOv = M::CanStartGame = false;
    M::OpenId = M::Token = M::RegChannelDis = M::RegAccount = "";
    M::ChannelId = MCLC_NONE;
    M::BindChannelList.Clear();
    M::LBSInfo = nullptr;
    M::UIZoneId = -1;
    M::m_nErrorCode = M::EEACount = 0;
    M::IsAdult = true;
}

} // namespace

void LoginManager::Init()
{
    AuthHelper::RegisterObservers();
    LoginStart();
}

void LoginManager::LoginStart()
{
    InitData();
    UIState = LoginUIState::Open;
    LoginRoad::Begin(LoginStep::Movie);
}

void LoginManager::InitData()
{
    LogWrapper::LogInfo("[QOVA] InitData");
    ResetState();
}

void LoginManager::OpUIEnd()
{
    // PlayOP in the road waits for this very key, so writing it also lets the road go on.
    LocalDB::SetInt(LoginKeyName::FirstLogin, 1);
}

void LoginManager::GetPrivacyAndUser(PrivacyUserType& privacyV, PrivacyUserType& userV)
{
    privacyV = StoredConsent(LoginKeyName::LoginPrivacy);
    userV = StoredConsent(LoginKeyName::LoginUser);
    // Without a single yes there is nothing that could expire.
    if (privacyV != PrivacyUserType::Yes && userV != PrivacyUserType::Yes)
        return;
    const std::string time = LocalDB::GetString(LoginKeyName::LoginPUTime, "");
    if (time.empty()) {
        // A consent without a time is not withdrawn: its term starts now.
        StoreConsentTime();
    } else if (HasExpired(time)) {
        // Both answers become No, even one that was never given, and are stored with a new time.
        // The next call then finds no yes and returns early.
        privacyV = userV = PrivacyUserType::No;
        PUUIEnd(privacyV, userV, true);
    }
}

void LoginManager::PUUIEnd(PrivacyUserType privacyV, PrivacyUserType userV, bool isDB)
{
    StoreConsent(LoginKeyName::LoginPrivacy, privacyV);
    StoreConsent(LoginKeyName::LoginUser, userV);
    if (isDB)
        StoreConsentTime();
}

void LoginManager::AcceptPrivacyAndUser()
{
    LogWrapper::LogInfo("[QOVA] AcceptPrivacyAndUser");
    LoginRoad::Begin(LoginStep::Zones);
}

bool LoginManager::IsSkipAuth()
{
    return IsSkipAuthByConfig() || (IGameMain::Instance() && IGameMain::Instance()->GetOffline());
}

bool LoginManager::IsSkipAuthByConfig()
{
    return AppConfig::IsSkipAuth();
}

bool LoginManager::IsOpenIdUI()
{
    // Any value other than "false" switches it on; a missing setting counts as "false".
    return AppConfig::Setting("ManualSelectServer", "false") != "false";
}

bool LoginManager::EnterGame()
{
    /// @calls StarGameNew(): the player has pressed the start button, and everything is up to date: the game begins.
    /// Without a login ("TMPLoginSwitch" is "false") nobody calls it: the launch script goes on by itself.
    const tessel::Script start = ScriptManager::GetFunction("StarGameNew");
    if (!start) {
        LogWrapper::LogError("[QOVA] EnterGame: the scripts do not run, or have no global function StarGameNew");
        return false;
    }
    try {
        start->Invoke<void>();
        return true;
    } catch (...) {
        const auto error = std::current_exception();
        LogWrapper::LogError("[QOVA] EnterGame: StarGameNew failed:", tessel::TextOf(error),
                             tessel::TracebackOf(error));
        return false;
    }
}

void LoginManager::Dispose()
{
    AuthHelper::UnRegisterObservers();
}

void LoginManager::Forget()
{
    // Ended before the state is cleared, so that a waiting walk does not go on with emptied data.
    // Unlike LoginRoad::Stop, this fires no event to the screens.
    LoginRoad::End();
    ResetState();
    // Invalid and not Close, so StartUI does nothing afterwards.
    UIState = LoginUIState::Invalid;
    ZoneInfo.clear();
    s_StateTable.reset();
    AuthHelper::Forget();
}
