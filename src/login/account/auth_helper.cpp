/*
 * Turns the SDK's calls and its observers' callbacks into requests that a caller can await.
 * Sign-in, account actions, location and portal start each have one slot in the file's shared
 * state. A function ends the old request in its slot, puts a new one there and then calls the SDK
 * or the portal; an observer later finds the request in the slot and answers it. The observers
 * must therefore be registered before a request is made. Sign-in also remembers its channel, a
 * digest of its form, the last result and the channels that still owe an answer, which keeps late
 * answers apart and spares repeated calls.
 */
#include "src/login/account/auth_helper.h"

#include "engine/data/digest.h"
#include "engine/data/text.h"
#include "engine/ui/font.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/login/account/extra_json.h"
#include "src/login/login_events.h"
#include "src/login/login_manager.h"
#include "src/resource/settings/localization.h"
#include "src/sdk/modules/qova_api.h"
#include "src/ui/text/ui_font_manager.h"

#include <algorithm>
#include <set>

using namespace QOVA;

namespace {

using Methods = std::vector<QOVAMethodID>;

constexpr int64_t kNoLimit = INT64_MAX;
constexpr int32_t kPortal = -2; // no channel has it

// The newest of each kind. Each may be none, or over.
AuthHelper::Request<SignInAnswer> s_SignIn;
// Shared by the verify code and the password reset, so starting one ends the other.
AuthHelper::Request<AccountAnswer> s_AccountRequest;
AuthHelper::Request<std::string> s_Location;
AuthHelper::Request<OVEventType> s_PortalStart;

std::set<int32_t> s_LateChannels; // their sign-in ended without its own answer, which may still come
int32_t s_Channel = MCLC_NONE;    // of s_SignIn; kPortal: through the portal
std::string s_OwnAccount;         // a digest of s_SignIn's form; empty without one
// Also answers a repeated sign-in without a call. Failures are stored as well, and a new sign-in
// outside the portal, a logout and Forget clear it.
SignInAnswer s_CacheAuthResult;   // of the last sign-in
bool s_IsWakeup = false;          // another application has started this one with an account

// One that has had its time still waits: a late answer is taken.
template <class T>
bool IsWaiting(const AuthHelper::Request<T>& request)
{
    return request && !request->IsAnswered();
}

// The request stays in its slot after this, so IsWaiting has to go by whether it is answered, not
// by whether the slot is empty. One request may come here twice: DoAuthImpl ends the old sign-in
// through GiveUpSignIn, and Begin then ends it again.
template <class T>
void End(const AuthHelper::Request<T>& request, T answer = T())
{
    if (request)
        request->Take(std::move(answer));
}

// Before the call: its answer may come inside it.
template <class T>
AuthHelper::Request<T> Begin(AuthHelper::Request<T>& newest, const char* name, const Methods& answers,
                             int64_t seconds = AuthHelper::TimeOutSec)
{
    // The slot is the observers' only way to a request. Were the old one replaced without an
    // answer, no observer could end it any more.
    End(newest);
    return newest = std::make_shared<SdkRequest<T>>(name, answers, seconds);
}

// It ends without its own answer, which may still come.
void GiveUpSignIn(const SignInAnswer& answer = {})
{
    // Has to come before End, while the request still counts as waiting, and before s_Channel
    // takes the next channel. A request that is answered already owes nothing and is not noted.
    if (IsWaiting(s_SignIn))
        s_LateChannels.insert(s_Channel);
    End(s_SignIn, answer);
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

// Chooses the SDK call and returns nothing; the result comes to OnAuthRet. The channel of the own
// accounts is known only at run time, so it is compared first and is not in the table.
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

std::string OwnAccountIn(const CustomAccountForm& form)
{
    // The line breaks keep the fields apart: area code 1 with account 23 and area code 12 with
    // account 3 would otherwise give the same text. The verify code is not part of it, so two
    // forms that differ only there count as the same account.
    return form ? tessel::Digest::Md5Hex(form->phoneAreaCode + '\n' + form->account + '\n' + form->password) : "";
}

AuthHelper::Request<SignInAnswer> DoAuthImpl(int32_t channel, const CustomAccountForm& form)
{
    using enum QOVAMethodID;
    static const Methods s_Automatic{QOVA_AUTH_AUTOLOGIN};
    // Any of these ends a manual sign-in, whichever call began it. The cancel is among them so
    // that a player who backs out ends the request at once.
    static const Methods s_Manual{QOVA_AUTH_LOGIN,
                                  QOVA_AUTH_REGISTER,
                                  QOVA_AUTH_LOGIN_WITH_VERIFY_CODE,
                                  QOVA_AUTH_LOGIN_WITH_CONFIRM_CODE,
                                  QOVA_AUTH_LOGIN_WITH_CONFIRM_CODE_FOR_MAIL,
                                  QOVA_AUTH_CANCEL_LOGIN};
    GiveUpSignIn();
    // If a Google sign-in is given up for a Facebook one, Google stays in the set and its late
    // result is dropped. If it is given up for another Google one, the two results cannot be told
    // apart by channel, so the entry just made is removed and the next Google result counts.
    s_LateChannels.erase(channel);
    // Cleared before the call, so that an earlier success cannot pass for the result of this
    // sign-in.
    s_CacheAuthResult = {};
    const auto request = Begin(s_SignIn, "_DoAuthImpl", channel == MCLC_AUTO ? s_Automatic : s_Manual);
    // This and the digest are set before StartSignIn, because OnAuthRet reads the channel and may
    // run inside that call.
    s_Channel = channel;
    s_OwnAccount = OwnAccountIn(form);
    StartSignIn(channel, form);
    return request;
}

// The request is answered from the start and never enters s_SignIn, so it does not end a sign-in
// that is still running. It lists no methods, as no SDK result is meant for it.
AuthHelper::Request<SignInAnswer> SignedInAlready()
{
    const auto request = std::make_shared<SdkRequest<SignInAnswer>>("", Methods(), 0);
    request->Take(s_CacheAuthResult);
    return request;
}

AuthHelper::Request<SignInAnswer> SignInUnlessDone(int32_t channel, const CustomAccountForm& form)
{
    s_IsWakeup = false;
    const bool registers = form && form->authType == AuthQOVACustomAccountType::REG_THEN_AUTH;
    // The same channel is not enough: after a sign-in with one password, a form with another has a
    // different digest and goes to the SDK. Without a form both digests are empty and match. A
    // registration is always sent, even for the account that is signed in.
    const bool isDone = s_CacheAuthResult.IsAuthSuccess() && s_CacheAuthResult.channelID == channel && !registers &&
                        s_OwnAccount == OwnAccountIn(form);
    return isDone ? SignedInAlready() : DoAuthImpl(channel, form);
}

AuthHelper::Request<SignInAnswer> SignInThroughPortal(void (*open)(), QOVAMethodID answer)
{
    s_IsWakeup = false;
    const auto request = Begin(s_SignIn, "the account portal", {answer}, kNoLimit);
    // From here on OnAuthRet follows the portal's rules: it looks neither at late channels nor at
    // the method before it takes a result. It has to be set before open(), which may already bring
    // one.
    s_Channel = kPortal;
    // Otherwise a later form could match the digest of a sign-in that the portal has since
    // replaced.
    s_OwnAccount.clear();
    open();
    return request;
}

QOVAUserData PortalUser()
{
    QOVAUserData user;
    // A game ID that is not a number becomes 0.
    user.gameId = tessel::ToNumber<int32_t>(AppConfig::GameID()).value_or(0);
    user.channelId = AuthHelper::OvChannelId();
    user.openId = "FFFFFFFFFFFFFF"; // nobody has signed in yet
    user.region = LoginManager::OtherStateNum;
    // Only a starting value: RequestOvInit sets the current language once the portal has started.
    user.langType = "en";
    user.appVersion = EngineGameHelper::CurrentAppVersion();
    return user;
}

// The own font comes first if it can be had; otherwise the list holds Arial alone.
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
    // The result is passed by value, so the secrets are taken out of a copy and the record that
    // other observers read stays whole.
    if (result.ExtraJson)
        result.ExtraJson = ExtraJson::WithoutSecrets(*result.ExtraJson);
    return result.ToString();
}

// For these methods HandleAuthRet turns a success without an account into a failure. Results of
// other methods pass as they came.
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
    s_CacheAuthResult = {
        {ret->RetCode, ret->ThirdCode}, ret->ChannelID, ret->OpenId.value_or(""), ret->Token.value_or("")};
    if (!SignsIn(QOVAMethodID(ret->MethodId)) || ret->RetCode != 0 || s_CacheAuthResult.IsAuthSuccess())
        return ret;
    LogWrapper::LogError("[VORSK-QOVA] AuthHelper:HandleAuthRet, MethodId = ", ret->MethodId,
                         ", 返回登录成功但 openID 或 token 为空，可能是重复登录了，请检查逻辑。");
    const auto failure = std::make_shared<QOVAAuthResult>(*ret); // other observers get the same record
    // Both have to change: the waiting caller gets the cached result, while LoginManager gets the
    // record.
    s_CacheAuthResult.retCode = failure->RetCode = QOVAErrorCode::LOGIN_UNKNOWN_ERROR;
    return failure;
}

void OnAuthRet(std::shared_ptr<QOVAAuthResult> ret)
{
    const bool isOv = s_Channel == kPortal;
    // An entry drops one result and is then gone. This comes before the test for a waiting
    // request, so that a late answer uses up its entry even when nobody waits. With Google in the
    // set and a Facebook sign-in running, Google's result is dropped and Facebook's goes on.
    const bool isLate = !isOv && s_LateChannels.erase(ret->ChannelID) > 0;
    if (isLate || !IsWaiting(s_SignIn) || (!isOv && !s_SignIn->IsAnsweredBy(ret->MethodId)))
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper: OnAuthRet, MethodId = " + std::to_string(ret->MethodId));
    const auto method = QOVAMethodID(ret->MethodId);
    if (method == QOVAMethodID::OV_LOGIN_ENTER_GAME)
        LogWrapper::LogInfo("[QOVA] MethodId == QOVA.QOVAMethodID.OV_LOGIN_ENTER_GAME");
    else if (method == QOVAMethodID::OV_AUTOLOGIN_ENTER_GAME)
        LogWrapper::LogInfo("[QOVA] MethodId == QOVA.QOVAMethodID.OV_AUTOLOGIN_ENTER_GAME");
    ret = HandleAuthRet(ret);
    // Comes before the request ends, so LoginManager knows the result by the time the waiting
    // caller goes on.
    LoginManager::OnAuthRet(*ret);
    // Both ways through the portal may let the player in, but only its own way's failure ends a request.
    const bool entersGame = method >= QOVAMethodID::OV_LOGIN_ENTER_GAME && s_CacheAuthResult.IsAuthSuccess();
    // While OpenOvUI waits, a successful automatic sign-in ends its request too, but a failed one
    // only releases the lock, and the player can go on in the portal. Outside the portal the
    // method was matched above, so the request ends here either way.
    if (entersGame || s_SignIn->IsAnsweredBy(ret->MethodId))
        End(s_SignIn, s_CacheAuthResult);
    else
        FireLoginEvent(LoginEventType::CloseLock); // the portal has more to do
}

// What the SDK says by itself answers nobody. A wake-up ends a sign-in all the same: it brings an account of its own.
void OnAuthBaseRet(std::shared_ptr<QOVABaseResult> baseRet)
{
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnAuthBaseRet, ret = " + TextForLog(*baseRet));
    // A sign-in through the portal does not count, so a wake-up leaves it running.
    const bool isSigningIn = IsWaiting(s_SignIn) && s_Channel != kPortal;
    // With no request waiting, a result is only logged: neither a logout nor a wake-up has any
    // effect here.
    if (!isSigningIn && !IsWaiting(s_AccountRequest) && !IsWaiting(s_Location) && !IsWaiting(s_PortalStart))
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnAuthBaseRet, MethodId = " + std::to_string(baseRet->MethodId));
    if (QOVAMethodID(baseRet->MethodId) == QOVAMethodID::QOVA_AUTH_LOGOUT)
        LoginManager::AuthLogout(*baseRet);
    if (QOVAMethodID(baseRet->MethodId) != QOVAMethodID::QOVA_AUTH_WAKEUP)
        return;
    // Set before the sign-in ends, so that a caller who then turns to AutoAuth finds it.
    s_IsWakeup = true;
    // The waiting caller gets the wake-up's codes but no account. The channel is noted as late,
    // because its own result may still follow.
    if (isSigningIn)
        GiveUpSignIn({{baseRet->RetCode, baseRet->ThirdCode}});
}

void OnCustomAccountRet(std::shared_ptr<QOVAAccountResult> ret)
{
    // The method has to match because the slot is shared: the result of a verify code must not end
    // a password reset.
    if (!IsWaiting(s_AccountRequest) || !s_AccountRequest->IsAnsweredBy(ret->MethodId))
        return;
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnCustomAccountRet, MethodId = " + std::to_string(ret->MethodId));
    End(s_AccountRequest, {ret->RetCode, ret->ThirdCode});
}

void OnLBSRet(std::shared_ptr<QOVALBSIPInfoResult> ret)
{
    LogWrapper::LogInfo("[VORSK-QOVA] AuthHelper:OnLBSRet, ret = " + TextForLog(*ret));
    // A result without a region gives an empty text, the same answer that a request gets when a
    // newer one ends it.
    End(s_Location, ret->Region.value_or(""));
}

std::string NameOf(OVEventType type)
{
    constexpr const char* names[] = {"DEFAULT",    "GN_REPEAT",   "GN_DISABLED",         "GN_READY",
                                     "OPEN_LOGIN", "CLOSE_LOGIN", "OPEN_ACCOUNT_CENTER", "CLOSE_ACCOUNT_CENTER"};
    // The cast makes a negative number very large, so one comparison covers both ends of the
    // range.
    return size_t(type) < std::size(names) ? names[size_t(type)] : std::to_string(int(type));
}

void OnOVBaseEventResult(const OVBaseEventResult& ovRet)
{
    LogWrapper::LogInfo(tessel::Format("[VORSK-QOVA] [Orrinvale OnOVBaseEventResult] extraJson:{0} , EventType:{1}",
                                       ExtraJson::WithoutSecrets(ovRet.extraJson), NameOf(ovRet.ovEventType)));
    // Relies on the enum's order. A report that the portal is disabled ends the request just as
    // readiness does, so the caller has to look at the type it gets.
    if (ovRet.ovEventType < OVEventType::OPEN_LOGIN) // the others tell of its windows
        End(s_PortalStart, ovRet.ovEventType);
    // Closing the login window fires two events, first the release of the lock and then the
    // closing itself. Neither answers s_SignIn here.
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
    // Ended only after the observers are gone, so no result can slip in between. Those who wait
    // get default answers; the cached result and the late channels stay until Forget.
    End(s_SignIn);
    End(s_AccountRequest);
    End(s_Location);
    End(s_PortalStart);
}

// Drops the requests without answering them, unlike UnRegisterObservers, so whoever still awaits
// one is not told. The channel and the digest may stay: the next sign-in overwrites them, and
// without a cached success the digest is not compared.
void AuthHelper::Forget()
{
    s_SignIn = nullptr;
    s_AccountRequest = nullptr;
    s_Location = nullptr;
    s_PortalStart = nullptr;
    s_LateChannels.clear();
    s_CacheAuthResult = {};
    s_IsWakeup = false;
}

AuthHelper::Request<SignInAnswer> AuthHelper::AutoAuth()
{
    // Only an account from a wake-up is taken from the cache, and only once, since the flag is
    // cleared below. In other cases the SDK is asked even if the last sign-in succeeded.
    if (!s_IsWakeup || !s_CacheAuthResult.IsAuthSuccess())
        return DoAuthImpl(MCLC_AUTO, nullptr);
    s_IsWakeup = false;
    return SignedInAlready();
}

AuthHelper::Request<SignInAnswer> AuthHelper::ManualAuth(int32_t channelID)
{
    return SignInUnlessDone(channelID, nullptr);
}

AuthHelper::Request<SignInAnswer> AuthHelper::ManualAuthWithCustomAccount(CustomAccountForm customAccountInfo)
{
    return SignInUnlessDone(AppConfig::VRDPASSChannelId(), customAccountInfo);
}

AuthHelper::Request<AccountAnswer> AuthHelper::RequestVerifyCode(const std::string& account,
                                                                 MobileVerifyCodeType codeType,
                                                                 const std::string& phoneAreaCode,
                                                                 const std::string& extraJson)
{
    // The type is handed on by its number, so both enums have to agree from Register to
    // ModifyAccount. Anything outside that range is sent as Register.
    const bool isKnown = codeType >= MobileVerifyCodeType::Register && codeType <= MobileVerifyCodeType::ModifyAccount;
    const auto request = Begin(s_AccountRequest, "RequestVerifyCode", {QOVAMethodID::QOVA_AUTH_REQUEST_VERIFY_CODE});
    QOVAAPI::RequestVerifyCode(account, isKnown ? VerifyCodeType(codeType) : VerifyCodeType::Register, phoneAreaCode,
                               extraJson);
    return request;
}

AuthHelper::Request<AccountAnswer> AuthHelper::ResetPasswordWithVerifyCode(const std::string& account,
                                                                           const std::string& verifyCode,
                                                                           const std::string& phoneAreaCode,
                                                                           const std::string& newPassword,
                                                                           const std::string& extraJson)
{
    const auto request =
        Begin(s_AccountRequest, "ResetPasswordWithVerifyCode", {QOVAMethodID::QOVA_AUTH_RESET_PASSWORD});
    QOVAAPI::ResetPasswordWithVerifyCode(account, verifyCode, phoneAreaCode, newPassword, extraJson);
    return request;
}

AuthHelper::Request<std::string> AuthHelper::RequestLBS()
{
    const auto request =
        Begin(s_Location, "RequestLBS", {QOVAMethodID::QOVA_LBS_REQUEST_IPINFO}, TimeOutSec_Unimportant);
    QOVAAPI::RequestIPInfo();
    return request;
}

// The cached account goes first, so that the next manual sign-in makes a real call. A running
// sign-in ends as cancelled, and its channel is noted so that a success arriving after the logout
// is dropped.
void AuthHelper::NotifyLogout()
{
    s_CacheAuthResult = {};
    s_IsWakeup = false;
    GiveUpSignIn({{QOVAErrorCode::CANCEL}});
    QOVAAPI::Logout();
}

AuthHelper::Request<OVEventType> AuthHelper::RequestOvInit()
{
    // No method is listed because the portal's events answer this request, not an SDK result. It
    // exists before Init, so an event fired inside that call finds it.
    const auto request = Begin(s_PortalStart, "RequestOvInit", {});
    Orrinvale::Init(AppConfig::OvInitHost(), PortalUser(), PortalFonts(), false);
    if (Orrinvale::IsStarted())
        Orrinvale::SetLanguage(GetSDKLanguage());
    else
        End(request); // no event will come
    return request;
}

AuthHelper::Request<SignInAnswer> AuthHelper::OvAutoAuth()
{
    return SignInThroughPortal(Orrinvale::AutoLogin, QOVAMethodID::OV_AUTOLOGIN_ENTER_GAME);
}

AuthHelper::Request<SignInAnswer> AuthHelper::OpenOvUI()
{
    return SignInThroughPortal(Orrinvale::OpenLoginPanel, QOVAMethodID::OV_LOGIN_ENTER_GAME);
}

std::string AuthHelper::OvChannelId()
{
    return std::to_string(OrrinvaleDefine::ChannelId);
}

std::string AuthHelper::GetSDKLanguage()
{
    using enum LanguageType;
    // The SDK's codes differ from the enum's names, as with kr and ko or jp and ja, so they have
    // to be listed. A language without an entry is sent as English.
    static const std::map<LanguageType, const char*> s_Names{{zh, "zh-Hans"}, {tw, "zh-Hant"}, {kr, "ko"},  {jp, "ja"},
                                                             {pt, "pt"},      {es, "es"},      {idn, "id"}, {th, "th"}};
    const auto found = s_Names.find(Localization::GetCurLanguage());
    return found == s_Names.end() ? "en" : found->second;
}
