// LoginManager: what signing in and out leaves, and the reports of it.
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/app/app_config.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/account/extra_json.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/login/login_road.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"

#include <algorithm>

using namespace QOVA;

namespace {

// Signing in copies an answer of the SDK into LoginManager's fields, and signing out clears the
// channel and can lead the player back to the consent step. Login just makes the request; its
// answer comes to LoginEnd, which reports it and passes it to InitAuth. Beside this, OnAuthRet
// keeps the registered account of a result and reports success or failure for the methods listed
// here.
bool IsReported(QOVAMethodID method)
{
    using enum QOVAMethodID;
    constexpr QOVAMethodID reported[] = {
        QOVA_AUTH_AUTOLOGIN,    QOVA_AUTH_LOGIN,     QOVA_AUTH_LOGIN_WITH_CONFIRM_CODE, QOVA_AUTH_AUTOLOGIN_FOR_OV,
        QOVA_AUTH_LOGIN_FOR_OV, OV_LOGIN_ENTER_GAME, OV_AUTOLOGIN_ENTER_GAME,           OV_BIND_ENTER_GAME};
    return std::ranges::count(reported, method) > 0;
}

void ReportResult(const char* name, const QOVABaseResult& result, TextMap params = {})
{
    params["RetCode"] = std::to_string(result.RetCode);
    params["RetMsg"] = result.RetMsg.value_or("");
    // The extra JSON leaves the client in this report, so it goes through WithoutSecrets first.
    QOVAAPI::ReportEvent(name, params, "", ExtraJson::WithoutSecrets(result.ExtraJson.value_or("")));
}

std::string AccountNamedIn(const std::string& extraJson)
{
    std::vector<std::string> accounts;
    if (!ExtraJson::CollectMembers("[" + extraJson + "]", "account", accounts))
        LogWrapper::LogError("[QOVA] OnAuthRet RegAccount error");
    return accounts.empty() ? "" : accounts.back();
}

} // namespace

AuthHelper::Request<SignInAnswer> LoginManager::Login(int32_t channelID, const CustomAccountForm& customAccountInfo)
{
    LogWrapper::LogInfo("[QOVA] Login: " + ChannelName(channelID));
    // The text is written into the caller's own form, and it has to be there before
    // ManualAuthWithCustomAccount takes the form.
    if (const auto& form = customAccountInfo)
        form->extraJson = GetLoginString(form->account, form->password, form->phoneAreaCode);
    return channelID == AppConfig::VRDPASSChannelId() ? AuthHelper::ManualAuthWithCustomAccount(customAccountInfo)
                                                      : AuthHelper::ManualAuth(channelID);
}

void LoginManager::LoginEnd(const SignInAnswer& account, const CustomAccountForm& customAccountInfo)
{
    // An account that was just registered is reported twice, as a registration and then as a
    // login.
    if (customAccountInfo && customAccountInfo->authType == AuthQOVACustomAccountType::REG_THEN_AUTH)
        UAReportHelper::UAReportChannelEvent("UARegistration", {}, "", true);
    UAReportHelper::UAReportChannelEvent("UALogin", {}, "", true);
    InitAuth(account);
    LogWrapper::LogInfo("[QOVA] Login m_viewerId:" + m_viewerId);
}

std::string LoginManager::GetLoginString(const std::string& account, const std::string& password,
                                         const std::string& phoneAreaCode)
{
    tessel::Map login;
    login["type"] = "login";
    login["account"] = account;
    login["password"] = password;
    login["accountType"] = QOVAAPIUtils::GetAccountType(account);
    login["phoneAreaCode"] = phoneAreaCode;
    return tessel::Json::Write(login);
}

void LoginManager::InitAuth(const SignInAnswer& account)
{
    OpenId = account.openID;
    ChannelId = account.channelID;
    Token = account.token;
    // The keys end in the new OpenId, ZoneIdann for ann, so this has to come after OpenId is set.
    if (AppConfig::Setting("EEAStateZone", "false") == "true") // these questions come again at every sign-in
        for (const char* key :
             {LoginKeyName::StateRegion, LoginKeyName::EuAgree, LoginKeyName::ZoneId, LoginKeyName::Korea})
            LocalDB::Delete(key + OpenId);
    LogWrapper::LogInfo("[QOVA] InitAuth:", OpenId, ChannelId);
    SetOpenIdEditor(OpenId);
    K4VCirrelLuaHelper::SyncOpenID(OpenId);
}

void LoginManager::SetOpenIdEditor(const std::string& openID)
{
    // An empty id changes nothing: the former OpenId and the stored one stay.
    if (openID.empty())
        return;
    OpenId = openID;
    LocalDB::SetString(LoginKeyName::OpenIdTest, OpenId);
}

void LoginManager::SetChannel(int32_t cId)
{
    LocalDB::SetInt(LoginKeyName::ChannelId, cId);
    LogWrapper::LogInfo(tessel::Format("[QOVA] SetChannel cId: {0}", cId));
    // A real channel sends the road to the deletion step. MCLC_NONE is just stored, so LoginOut
    // can clear the channel without beginning a road.
    if (cId != MCLC_NONE)
        LoginRoad::Begin(LoginStep::Deletion);
}

// With isLogin false the channel is cleared and the SDK told, but the fields stay and no road
// begins.
void LoginManager::LoginOut(bool isLogin)
{
    SetChannel(MCLC_NONE);
    LogWrapper::LogInfo("[QOVA] LoginOut");
    AuthHelper::NotifyLogout();
    if (!isLogin)
        return;
    InitData();
    LoginRoad::Begin(LoginStep::Consent);
}

void LoginManager::OnAuthRet(const QOVAAuthResult& ret)
{
    // Cleared first, so that a result without extra JSON does not keep the account of the one
    // before.
    RegAccount.clear();
    if (!ret.ExtraJson.value_or("").empty()) {
        RegAccount = AccountNamedIn(*ret.ExtraJson);
        LogWrapper::LogInfo("[QOVA] OnAuthRet RegAccount:" + RegAccount);
    }
    RegChannelDis = ret.RegChannelDis.value_or("");
    // The two fields above are set for unlisted methods too; the list limits the reports alone.
    if (!IsReported(QOVAMethodID(ret.MethodId)))
        return;
    if (ret.RetCode == QOVAErrorCode::SUCCESS)
        ReportResult("AuthSuccess", ret);
    else
        ReportResult("AuthFailed", ret,
                     {{"ThirdCode", std::to_string(ret.ThirdCode)}, {"ThirdMsg", ret.ThirdMsg.value_or("")}});
}

void LoginManager::AuthLogout(const QOVABaseResult& baseRet)
{
    ReportResult("AuthLogout", baseRet);
}

bool LoginManager::CheckBindTargetChanel(int32_t channel)
{
    return std::ranges::count(BindChannelList.Items(), channel) > 0;
}

bool LoginManager::CheckUserEnterGame()
{
    const std::string last = LocalDB::GetString(LoginKeyName::LastEnterGameUserId, "");
    LogWrapper::LogInfo("[LoginManager] CheckUserEnterGame m_viewerId:", m_viewerId, "LastLoginViewId:", last);
    // Without the check for empty, a first start with no viewer id would count as the same user.
    return !last.empty() && last == m_viewerId;
}

std::optional<std::string> LoginManager::GetViewerId()
{
    const auto arguments = tessel::Application::GetArguments();
    // The first argument is the program itself, so a viewer id needs at least two.
    return arguments.size() < 2 ? std::nullopt : std::optional(arguments[1]);
}

bool LoginManager::CheckUserLoginByExe()
{
    return !IsSkipAuthByConfig() && GetViewerId().value_or("").empty();
}
