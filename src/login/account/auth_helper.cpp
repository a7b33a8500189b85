#include "src/login/account/auth_helper.h"

#include "engine/data/text.h"
#include "engine/ui/font.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/base/time/time_helper.h"
#include "src/gamenative/orrinvale.h"
#include "src/login/account/extra_json.h"
#include "src/login/login_events.h"
#include "src/login/login_manager.h"
#include "src/resource/settings/localization.h"
#include "src/sdk/modules/qova_api.h"
#include "src/ui/text/ui_font_manager.h"

#include <algorithm>

using namespace QOVA;
using tessel::Routine;

namespace {

constexpr const char* kTimeOutMessage = "gamek4v:net error/time out, sdk net fail";

enum class TaskType { Invalid, Waiting, CBEnd };

struct Results {
    std::shared_ptr<QOVABaseResult> _Rslt;
    std::shared_ptr<QOVAAuthResult> _AuthRslt;
    std::shared_ptr<QOVAAccountResult> _AccRslt;
    std::shared_ptr<QOVALBSIPInfoResult> _LBSRslt;
    std::shared_ptr<OVBaseEventResult> _OvBaRslt;
};

TaskType s_Wait = TaskType::Invalid; // stays Waiting after a time-out: a late answer is still taken
bool s_WaitsForLocation = false;
Results s_Results;
AuthInfo s_CacheAuthResult;
bool s_IsWakeup = false; // another application has started this one with an account
bool s_IsOv = false;     // portal mode

// The wait

// Before the call: its answer may come inside it.
void BeginWait()
{
    AuthHelper::ClearData();
    s_Wait = TaskType::Waiting;
    s_WaitsForLocation = false;
}

bool IsWaiting()
{
    return s_Wait == TaskType::Waiting;
}

void Accept(std::shared_ptr<QOVABaseResult> answer)
{
    s_Results._Rslt = std::move(answer);
    if (!s_IsOv)
        s_Wait = TaskType::CBEnd;
}

Routine WaitForAnswer(std::string request, int64_t seconds, std::string timeOutMessage = kTimeOutMessage)
{
    const int64_t start = BaseUtil::TimeHelper::NowSeconds();
    while (IsWaiting() && BaseUtil::TimeHelper::NowSeconds() - start <= seconds)
        co_await tessel::NextFrame{};
    if (!IsWaiting())
        co_return;
    s_Results._Rslt = std::make_shared<QOVABaseResult>();
    s_Results._Rslt->RetCode = QOVAErrorCode::NETWORK_ERROR;
    s_Results._Rslt->RetMsg = timeOutMessage;
    LogWrapper::LogError("[VORSK-QOVA] " + request + ": net error/time out");
}

// The calls

void DoAuthCustomAccountImpl(const AuthQOVACustomAccountInfo& info)
{
    constexpr const char* channel = "VRDPassport";
    switch (info.authType) {
    case AuthQOVACustomAccountType::REG_THEN_AUTH: {
        const auto profile = std::make_shared<AccountProfile>();
        profile->UserName = info.userName;
        profile->BirthdayYear = info.birthdayYear;
        profile->BirthdayMonth = info.birthdayMonth;
        profile->BirthdayDay = info.birthdayDay;
        profile->IsReceiveEmail = 1;
        profile->Region = info.region;
        return QOVAAPI::Register(info.account, info.password, info.verifyCode, info.phoneAreaCode, profile,
                                 info.extraJson);
    }
    case AuthQOVACustomAccountType::AUTH_WITH_PASS:
        return QOVAAPI::LoginWithPassword(channel, info.account, info.password, info.phoneAreaCode);
    case AuthQOVACustomAccountType::AUTH_WITH_VERIFYCODE:
        return QOVAAPI::LoginWithVerifyCode(channel, info.account, "", info.verifyCode, info.phoneAreaCode);
    case AuthQOVACustomAccountType::UNKNOWN:
        return;
    }
}

void StartSignIn(int32_t channel, const CustomAccountForm& form)
{
    static const std::map<int32_t, const char*> s_Providers{
        {MCLC_GUEST, "Guest"},     {MCLC_FACEBOOK, "Facebook"}, {MCLC_GOOGLE_PLAY, "Google"},
        {MCLC_TWITTER, "Twitter"}, {MCLC_LINE, "Line"},         {MCLC_APPLE, "Apple"},
        {MCLC_DMM, "Dmm"}};
    const bool isOwnAccount = channel == AppConfig::VRDPASSChannelId();
    if (isOwnAccount && form)
        DoAuthCustomAccountImpl(*form);
    else if (isOwnAccount)
        LogWrapper::LogError("[VORSK-QOVA] customAccountInfo is null ：", ChannelName(channel));
    else if (channel == MCLC_AUTO)
        QOVAAPI::AutoLogin();
    else if (s_Providers.contains(channel))
        QOVAAPI::Login(s_Providers.at(channel));
    else
        LogWrapper::LogError("[VORSK-QOVA] 暂不支持该登录渠道：", ChannelName(channel));
}

Routine DoAuthImpl(int32_t channel, CustomAccountForm form)
{
    s_CacheAuthResult.MakeInvalid();
    BeginWait();
    StartSignIn(channel, form);
    co_await WaitForAnswer("_DoAuthImpl", AuthHelper::TimeOutSec);
}

Routine SignInUnlessDone(int32_t channel, CustomAccountForm form)
{
    AuthHelper::ResetWakeupStatus();
    if (!s_CacheAuthResult.IsAuthSuccess() || s_CacheAuthResult.channelID != channel)
        co_await DoAuthImpl(channel, form);
}

QOVAUserData PortalUser()
{
    QOVAUserData user;
    user.gameId = tessel::ToNumber<int32_t>(AppConfig::GameID()).value_or(0);
    user.channelId = AuthHelper::OvChannelId();
    user.openId = "FFFFFFFFFFFFFF"; // nobody has signed in yet
    user.region = LoginManager::OtherStateNum;
    user.langType = "en";
    user.appVersion = EngineGameHelper::CurrentAppVersion();
    return user;
}

std::vector<tessel::Font*> PortalFonts()
{
    std::vector<tessel::Font*> fonts;
    if (const UIFont* own = UIFontManager::Instance()->PopUIFont("Lato.prefab"); own && own->UseFont())
        fonts.push_back(own->UseFont()); // never given back: the portal runs to the end
    fonts.push_back(tessel::Font::Find("Arial.ttf"));
    return fonts;
}

// The answers

template <class T>
std::string TextForLog(T result)
{
    if (result.ExtraJson)
        result.ExtraJson = ExtraJson::WithoutSecrets(*result.ExtraJson);
    return result.ToString();
}

bool SignsIn(QOVAMethodID method)
{
    using enum QOVAMethodID;
    constexpr QOVAMethodID methods[] = {QOVA_AUTH_AUTOLOGIN,
                                        QOVA_AUTH_LOGIN,
                                        QOVA_AUTH_LOGIN_WITH_CONFIRM_CODE,
                                        QOVA_AUTH_REGISTER,
                                        QOVA_AUTH_AUTOLOGIN_FOR_OV,
                                        QOVA_AUTH_LOGIN_FOR_OV,
                                        OV_LOGIN_ENTER_GAME,
                                        OV_AUTOLOGIN_ENTER_GAME};
    return std::ranges::count(methods, method) > 0;
}

// A success that names nobody goes on as a failure.
std::shared_ptr<QOVAAuthResult> HandleAuthRet(const std::shared_ptr<QOVAAuthResult>& ret)
{
    s_CacheAuthResult.SyncAndFillResult(*ret);
    if (!SignsIn(QOVAMethodID(ret->MethodId)) || ret->RetCode != 0 || s_CacheAuthResult.IsAuthSuccess())
        return ret;
    LogWrapper::LogError("[VORSK-QOVA] AuthHelper:HandleAuthRet, MethodId = ", ret->MethodId,
                         ", 返回登录成功但 openID 或 token 为空，可能是重复登录了，请检查逻辑。");
    const auto failure = std::make_shared<QOVAAuthResult>(*ret); // other observers get the same record
    failure->RetCode = QOVAErrorCode::LOGIN_UNKNOWN_ERROR;
    return failure;
}

void OnPortalSignIn(QOVAMethodID method)
{
    if (method == QOVAMethodID::OV_LOGIN_ENTER_GAME)
        LogWrapper::LogInfo("[QOVA] MethodId == QOVA.QOVAMethodID.OV_LOGIN_ENTER_GAME");
    else if (method == QOVAMethodID::OV_AUTOLOGIN_ENTER_GAME)
        LogWrapper::LogInfo("[QOVA] MethodId == QOVA.QOVAMethodID.OV_AUTOLOGIN_ENTER_GAME");
    else
        return FireLoginEvent(LoginEventType::CloseLock); // the portal has more to do
    s_IsOv = false;
    if (!s_CacheAuthResult.IsAuthSuccess()) {
        if (method == QOVAMethodID::OV_AUTOLOGIN_ENTER_GAME)
            return LoginManager::OpenOvUI();
        return FireLoginEvent(LoginEventType::OvSDK); // the window that closed took the portal's root along
    }
    FireLoginEvent(LoginEventType::CloseLock);
    LoginManager::InitAuth();
    LoginManager::OpenSelectZone();
}

void OnAuthRet(std::shared_ptr<QOVAAuthResult> ret)
{
    if (!s_IsOv && !IsWaiting())
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper: OnAuthRet, MethodId = " + std::to_string(ret->MethodId));
    ret = HandleAuthRet(ret);
    s_Results._AuthRslt = ret;
    Accept(ret);
    if (s_IsOv)
        OnPortalSignIn(QOVAMethodID(ret->MethodId));
    LoginManager::OnAuthRet(*ret);
}

void OnAuthBaseRet(std::shared_ptr<QOVABaseResult> baseRet)
{
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnAuthBaseRet, ret = " + TextForLog(*baseRet));
    if (!IsWaiting())
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnAuthBaseRet, MethodId = " + std::to_string(baseRet->MethodId));
    Accept(baseRet);
    if (QOVAMethodID(baseRet->MethodId) == QOVAMethodID::QOVA_AUTH_WAKEUP)
        s_IsWakeup = true;
    else if (QOVAMethodID(baseRet->MethodId) == QOVAMethodID::QOVA_AUTH_LOGOUT)
        LoginManager::AuthLogout(*baseRet);
}

void OnCustomAccountRet(std::shared_ptr<QOVAAccountResult> ret)
{
    if (!IsWaiting())
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnCustomAccountRet, MethodId = " + std::to_string(ret->MethodId));
    s_Results._AccRslt = ret;
    Accept(ret);
    LoginManager::CustomAccountRet(*ret);
}

void OnLBSRet(std::shared_ptr<QOVALBSIPInfoResult> ret)
{
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnLBSRet, ret = " + TextForLog(*ret));
    if (!IsWaiting() || !s_WaitsForLocation) // its time is short: it often comes when another wait has begun
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnLBSRet, MethodId = " + std::to_string(ret->MethodId));
    s_Results._LBSRslt = ret;
    Accept(ret);
}

std::string NameOf(OVEventType type)
{
    constexpr const char* names[] = {"DEFAULT",    "GN_REPEAT",   "GN_DISABLED",         "GN_READY",
                                     "OPEN_LOGIN", "CLOSE_LOGIN", "OPEN_ACCOUNT_CENTER", "CLOSE_ACCOUNT_CENTER"};
    return size_t(type) < std::size(names) ? names[size_t(type)] : std::to_string(int(type));
}

void OnOVBaseEventResult(const OVBaseEventResult& ovRet)
{
    LogWrapper::LogInfo(tessel::Format("[VORSK-QOVA] [Orrinvale OnOVBaseEventResult] extraJson:{0} , EventType:{1}",
                                       ExtraJson::WithoutSecrets(ovRet.extraJson), NameOf(ovRet.ovEventType)));
    s_Wait = TaskType::CBEnd;
    s_Results._OvBaRslt = std::make_shared<OVBaseEventResult>(ovRet);
    if (ovRet.ovEventType == OVEventType::OPEN_LOGIN || ovRet.ovEventType == OVEventType::CLOSE_LOGIN)
        FireLoginEvent(LoginEventType::CloseLock);
    if (ovRet.ovEventType == OVEventType::CLOSE_LOGIN)
        FireLoginEvent(LoginEventType::OvDialogClose);
}

} // namespace

void AuthHelper::RegisterObservers()
{
    QOVAAPI::AddAuthResultObserver(OnAuthRet);
    QOVAAPI::AddAuthBaseResultObserver(OnAuthBaseRet);
    QOVAAPI::AddAccountResultObserver(OnCustomAccountRet);
    QOVAAPI::AddLBSIPInfoResultObserver(OnLBSRet);
    Orrinvale::AddOVEventObserver(OnOVBaseEventResult);
    ProgressLine::Log("[VORSK-QOVA] RegisterObservers");
}

void AuthHelper::UnRegisterObservers()
{
    QOVAAPI::RemoveAuthResultObserver(OnAuthRet);
    QOVAAPI::RemoveAuthBaseResultObserver(OnAuthBaseRet);
    QOVAAPI::RemoveAccountResultObserver(OnCustomAccountRet);
    QOVAAPI::RemoveLBSIPInfoResultObserver(OnLBSRet);
    Orrinvale::RemoveOVEventObserver(OnOVBaseEventResult);
    ProgressLine::Log("[VORSK-QOVA] UnRegisterObservers");
}

void AuthHelper::Dispose()
{
    UnRegisterObservers();
    s_Wait = TaskType::Invalid;
    ClearData();
}

void AuthHelper::Forget()
{
    s_Wait = TaskType::Invalid;
    ClearData();
    s_CacheAuthResult = {};
    s_IsWakeup = false;
}

void AuthHelper::ClearData()
{
    s_Results = {};
    s_IsOv = false;
}

void AuthHelper::ResetWakeupStatus()
{
    s_IsWakeup = false;
}

Routine AuthHelper::AutoAuth()
{
    if (s_IsWakeup && IsAuthSuccess())
        s_IsWakeup = false;
    else
        co_await DoAuthImpl(MCLC_AUTO, nullptr);
}

Routine AuthHelper::ManualAuth(int32_t channelID)
{
    return SignInUnlessDone(channelID, nullptr);
}

Routine AuthHelper::ManualAuthWithCustomAccount(CustomAccountForm customAccountInfo)
{
    return SignInUnlessDone(AppConfig::VRDPASSChannelId(), std::move(customAccountInfo));
}

Routine AuthHelper::RequestVerifyCode(std::string account, MobileVerifyCodeType codeType, std::string phoneAreaCode,
                                      std::string extraJson)
{
    const bool isKnown = codeType >= MobileVerifyCodeType::Register && codeType <= MobileVerifyCodeType::ModifyAccount;
    BeginWait();
    QOVAAPI::RequestVerifyCode(account, isKnown ? VerifyCodeType(codeType) : VerifyCodeType::Register, phoneAreaCode,
                               extraJson);
    co_await WaitForAnswer("RequestVerifyCode", TimeOutSec, "gamek4v:time out, sdk net fail");
}

Routine AuthHelper::ResetPasswordWithVerifyCode(std::string account, std::string verifyCode, std::string phoneAreaCode,
                                                std::string newPassword, std::string extraJson)
{
    BeginWait();
    QOVAAPI::ResetPasswordWithVerifyCode(account, verifyCode, phoneAreaCode, newPassword, extraJson);
    co_await WaitForAnswer("ResetPasswordWithVerifyCode", TimeOutSec);
}

Routine AuthHelper::RequestLBS()
{
    BeginWait();
    s_WaitsForLocation = true;
    QOVAAPI::RequestIPInfo();
    co_await WaitForAnswer("RequestLBS", TimeOutSec_Unimportant);
}

void AuthHelper::NotifyLogout()
{
    s_CacheAuthResult.MakeInvalid();
    s_IsWakeup = s_IsOv = false;
    QOVAAPI::Logout();
}

Routine AuthHelper::RequestOvInit()
{
    BeginWait();
    Orrinvale::Init(AppConfig::OvInitHost(), PortalUser(), PortalFonts(), false);
    if (!Orrinvale::IsStarted()) // no event will come
        co_return;
    Orrinvale::SetLanguage(GetSDKLanguage());
    co_await WaitForAnswer("RequestOvInit", TimeOutSec);
    if (IsWaiting())
        s_Results = {._OvBaRslt = std::make_shared<OVBaseEventResult>(OVEventType::DEFAULT, kTimeOutMessage)};
}

void AuthHelper::OvAutoAuth()
{
    ResetWakeupStatus();
    ClearData();
    s_IsOv = true;
    Orrinvale::AutoLogin();
}

void AuthHelper::OpenOvUI()
{
    ClearData();
    s_IsOv = true;
    Orrinvale::OpenLoginPanel();
}

std::string AuthHelper::OvChannelId()
{
    return std::to_string(OrrinvaleDefine::ChannelId);
}

std::string AuthHelper::GetSDKLanguage()
{
    using enum LanguageType;
    static const std::map<LanguageType, const char*> s_Names{{zh, "zh-Hans"}, {tw, "zh-Hant"}, {kr, "ko"},  {jp, "ja"},
                                                             {pt, "pt"},      {es, "es"},      {idn, "id"}, {th, "th"}};
    const auto found = s_Names.find(Localization::GetCurLanguage());
    return found == s_Names.end() ? "en" : found->second;
}

const AuthInfo& AuthHelper::GetAuthRet()
{
    return s_CacheAuthResult;
}

std::shared_ptr<QOVABaseResult> AuthHelper::LoginBaseRet()
{
    return s_Results._Rslt;
}

std::shared_ptr<QOVAAuthResult> AuthHelper::GetAuth()
{
    return s_Results._AuthRslt;
}

std::shared_ptr<QOVAAccountResult> AuthHelper::GetAcc()
{
    return s_Results._AccRslt;
}

std::shared_ptr<QOVALBSIPInfoResult> AuthHelper::GetLBS()
{
    return s_Results._LBSRslt;
}

std::shared_ptr<OVBaseEventResult> AuthHelper::GetOvRslt()
{
    return s_Results._OvBaRslt;
}
