#include "src/sdk/modules/qova_auth.h"

#include "engine/data/calendar.h"
#include "src/sdk/modules/qova_message_center.h"

namespace QOVA {

void QOVAAuth::AutoLogin()
{
    Adapter::Guarded("AutoLogin", "auto_login_adapter");
}
void QOVAAuth::Login(const Text& channel, const std::string& permissions, const JsonText& extraJson)
{
    QOVALog::LogWarning("login channel= " + channel.value_or("") + " permissions=" + permissions);
    Adapter::Guarded("Login", "login_adapter", channel, permissions, extraJson);
}
void QOVAAuth::Logout(const std::string& channel, bool channelOnly)
{
    Adapter::Guarded("Logout", "logout_adapter", channel, channelOnly);
}
void QOVAAuth::Bind(const Text& channel, const std::string& permissions, const JsonText& extraJson)
{
    Adapter::Guarded("Bind", "bind_adapter", channel, permissions, extraJson);
}
void QOVAAuth::Unbind(int32_t channelid, const std::string& uid, const JsonText& extraJson)
{
    Adapter::Guarded("Unbind", "unbind_adapter", channelid, uid, extraJson);
}
void QOVAAuth::QueryCanBind(int32_t channelid, int32_t account_type, int32_t account_plat_type, const Text& account,
                            const Text& phone_area_code, const JsonText& extra_json)
{
    Adapter::Guarded("QueryCanBind", "query_can_bind_adapter", channelid, account_type, account_plat_type, account,
                     phone_area_code, extra_json);
}
void QOVAAuth::SetAccountInfo(const Text& channel, int32_t channelId, const Text& langType, int32_t accountPlatType,
                              const JsonText& extraJson)
{
    Adapter::Guarded("SetAccountInfo", "set_account_info_adapter", channel, channelId, langType, accountPlatType,
                     extraJson);
}
void QOVAAuth::ResetGuest()
{
    Adapter::Guarded("ResetGuest", "reset_guest_adapter");
}
void QOVAAuth::QueryUserInfo()
{
    Adapter::Guarded("QueryUserInfo", "query_user_info_adapter");
}
void QOVAAuth::QueryBindInfo()
{
    Adapter::Guarded("QueryBindInfo", "query_bind_info_adapter");
}
void QOVAAuth::LoginWithConfirmCode(int32_t actionType, const std::string& confirmcode, const JsonText& extraJson)
{
    Adapter::Guarded("LoginWithConfirmCode", "login_with_confirm_code_adapter", actionType, confirmcode, extraJson);
}
void QOVAAuth::RequestLoginWithConfirmCode(int32_t actionType, const Text& confirmCode, const Text& extraJson)
{
    Adapter::Guarded("RequestLoginWithConfirmCode", "login_with_confirm_code_adapter", actionType, confirmCode,
                     extraJson);
}
void QOVAAuth::RequestLoginWithConfirmCodeForMail(const Text& channelId, const Text& confirmCode, const Text& extraJson)
{
    Adapter::Guarded("RequestLoginWithConfirmCodeForMail", "request_login_with_confirm_code_adapter", channelId,
                     confirmCode, extraJson);
}
void QOVAAuth::RequestBindDataForAccount(const Text& uid, const Text& token, const Text& extraJson)
{
    Adapter::Guarded("RequestBindDataForAccount", "request_bind_data_for_account_adapter", uid, token, extraJson);
}
void QOVAAuth::LoginUsingPluginCache()
{
    Adapter::Guarded("LoginUsingPluginCache", "login_using_plugin_cache_adapter");
}
void QOVAAuth::BindUsingPluginCache()
{
    Adapter::Guarded("BindUsingPluginCache", "bind_using_plugin_cache_adapter");
}
void QOVAAuth::AutoLoginForOV()
{
    Adapter::Guarded("AutoLoginForOV", "auto_login_for_ov_adapter");
}
void QOVAAuth::LoginForOV(const Text& channel, const std::string& permissions, const JsonText& extraJson)
{
    QOVALog::LogWarning("login channel= " + channel.value_or("") + " permissions=" + permissions);
    Adapter::Guarded("LoginForOv", "login_for_ov_adapter", channel, permissions, extraJson);
}
void QOVAAuth::LaunchAccountUI(int32_t type, const Text& extraJson)
{
    Adapter::Guarded("LaunchAccountUI", "launch_account_ui_adapter", type, extraJson);
}
bool QOVAAuth::SwitchUser(bool useLaunchUser)
{
    return Adapter::Ask("SwitchUser", false, "switch_user_adapter", useLaunchUser);
}
void QOVAAuth::Register(const Text& account, const Text& password, int32_t accountType, const Text& verifyCode,
                        const Text& phoneAreaCode, const Text& profileJson, const JsonText& extraJson)
{
    Adapter::Guarded("Register", "register_adapter", account, password, accountType, verifyCode, phoneAreaCode,
                     profileJson, extraJson);
}
void QOVAAuth::RequestVerifyCode(const Text& account, int32_t codeType, int32_t accountType, const Text& phoneAreaCode,
                                 const JsonText& extraJson)
{
    Adapter::Guarded("RequestVerifyCode", "request_verify_code_adapter", account, codeType, accountType, phoneAreaCode,
                     extraJson);
}
void QOVAAuth::QueryVerifyCodeStatus(const Text& account, int32_t accountType, const Text& verifyCode, int32_t codeType,
                                     const Text& phoneAreaCode, const JsonText& extraJson)
{
    Adapter::Guarded("QueryVerifyCodeStatus", "query_verify_code_status_adapter", account, accountType, verifyCode,
                     codeType, phoneAreaCode, extraJson);
}
void QOVAAuth::ResetPassword(int32_t verifyType, const Text& account, const Text& password, const Text& oldPassword,
                             int32_t accountType, const Text& verifyCode, const Text& phoneAreaCode,
                             const JsonText& extraJson)
{
    Adapter::Guarded("ResetPassword", "reset_password_adapter", verifyType, account, password, oldPassword, accountType,
                     verifyCode, phoneAreaCode, extraJson);
}
void QOVAAuth::ModifyAccount(int32_t verifyType, const Text& account, const Text& password, int32_t accountType,
                             const Text& verifyCode, const Text& accountModify, const Text& verifyCodeModify,
                             int32_t accountTypeModify, const Text& phoneAreaCode, const Text& phoneAreaCodeModify,
                             const JsonText& extraJson)
{
    Adapter::Guarded("ModifyAccount", "modify_account_adapter", verifyType, account, password, accountType, verifyCode,
                     accountModify, verifyCodeModify, accountTypeModify, phoneAreaCode, phoneAreaCodeModify, extraJson);
}
void QOVAAuth::QueryRegisterStatus(const Text& account, int32_t accountType, const Text& phoneAreaCode,
                                   const JsonText& extraJson)
{
    Adapter::Guarded("QueryRegisterStatus", "query_register_status_adapter", account, accountType, phoneAreaCode,
                     extraJson);
}
void QOVAAuth::QueryIsReceiveEmail(const Text& account, int32_t accountType, const Text& phoneAreaCode,
                                   const JsonText& extraJson)
{
    Adapter::Guarded("QueryIsReceiveEmail", "query_is_receive_email_adapter", account, accountType, phoneAreaCode,
                     extraJson);
}
void QOVAAuth::ChangeIsReceiveEmail(int32_t recvEmail)
{
    Adapter::Guarded("ChangeIsReceiveEmail", "change_is_receive_email_adapter", recvEmail);
}
void QOVAAuth::QueryUserNameStatus(const Text& userName)
{
    Adapter::Guarded("QueryUserNameStatus", "query_user_name_status_adapter", userName);
}
void QOVAAuth::ModifyProfile(const Text& profileJson)
{
    Adapter::Guarded("ModifyProfile", "modify_profile_adapter", profileJson);
}
void QOVAAuth::QueryAccountProfile()
{
    Adapter::Guarded("QueryAccountProfile", "query_account_profile_adapter");
}
void QOVAAuth::QueryAccountRegistrationInfo()
{
    Adapter::Guarded("QueryAccountRegistrationInfo", "query_account_registraion_Info");
}
void QOVAAuth::RequestAccountInfo(const Text& extraJson)
{
    Adapter::Guarded("RequestAccountInfo", "request_account_token_info_adapter", extraJson);
}
void QOVAAuth::RequestGetRecentLoginDays(const Text& recentDay, const Text& extraJson)
{
    Adapter::Guarded("RequestGetRecentLoginDays", "request_get_recent_login_days_adapter", recentDay, extraJson);
}
void QOVAAuth::QueryLoginRecord()
{
    Adapter::Guarded("QueryLoginRecord", "query_login_record_adapter");
}
void QOVAAuth::QueryDataProtectionAcceptance()
{
    Adapter::Guarded("QueryDataProtectionAcceptance", "query_data_protection_acceptance_adapter");
}
void QOVAAuth::ModifyDataProtectionAcceptance(const Text& tos_ver, const Text& pp_ver)
{
    Adapter::Guarded("ModifyDataProtectionAcceptance", "modify_data_protection_acceptance_adapter", tos_ver, pp_ver);
}
void QOVAAuth::QueryLegalDocumentsAcceptedVersion()
{
    Adapter::Guarded("QueryLegalDocumentsAcceptedVersion", "query_legal_documents_accepted_version_adapter");
}
void QOVAAuth::ModifyLegalDocumentsAcceptedVersion(const Text& version)
{
    Adapter::Guarded("ModifyLegalDocumentsAcceptedVersion", "modify_legal_documents_accepted_version_adapter", version);
}
void QOVAAuth::QueryNeedUpgradeAndProvisionInfo()
{
    Adapter::Guarded("QueryNeedUpgradeAndProvisionInfo", "query_need_upgrade_and_provision_info_adapter");
}
void QOVAAuth::SetProvision(const Text& user_agreed_game_tos, const Text& user_agreed_game_pp,
                            const Text& user_agreed_ov_pp, const Text& user_agreed_ov_dt,
                            const Text& user_agreed_ov_tos, int32_t is_recv_email)
{
    Adapter::Guarded("SetProvision", "set_provision_adapter", user_agreed_game_tos, user_agreed_game_pp,
                     user_agreed_ov_pp, user_agreed_ov_dt, user_agreed_ov_tos, is_recv_email);
}
void QOVAAuth::UpgradeSaccToOV()
{
    Adapter::Guarded("UpgradeSaccToOV", "upgrade_sacc_to_ov_adapter");
}
void QOVAAuth::GetOVUidAndTokenForAdultCert()
{
    Adapter::Guarded("GetOVUidAndTokenForAdultCert", "get_ov_uid_and_token_for_adult_cert_adapter");
}
void QOVAAuth::GenerateTransferCode(const Text& password)
{
    Adapter::Guarded("GenerateTransferCode", "generate_transfer_code_adapter", password);
}
void QOVAAuth::QueryTransferCode()
{
    Adapter::Guarded("QueryTransferCode", "query_transfer_code_adapter");
}
void QOVAAuth::TransferAccount(const Text& transferCode, const Text& password)
{
    Adapter::Guarded("TransferAccount", "transfer_account_adapter", transferCode, password);
}
void QOVAAuth::CancelAccountDeletion()
{
    Adapter::Guarded("CancelAccountDeletion", "cancel_account_deletion_adapter");
}
void QOVAAuth::CancelOVAccountDeletion()
{
    Adapter::Guarded("CancelOVAccountDeletion", "cancel_ov_account_deletion_adapter");
}
void QOVAAuth::QueryIDToken()
{
    Adapter::Guarded("QueryIDToken", "query_id_token_adapter");
}

std::shared_ptr<QOVAAuthResult> QOVAAuth::GetAuthResult()
{
    std::shared_ptr<QOVAAuthResult> result;
    Adapter::Guard("GetAuthResult", [&] {
        if (auto json = Adapter::Call<std::string>("get_auth_result_adapter"); !json.empty())
            result = std::make_shared<QOVAAuthResult>(json);
    });
    return result;
}

std::shared_ptr<QOVAIDTokenResult> QOVAAuth::GetIDTokenResult()
{
    auto result = std::make_shared<QOVAIDTokenResult>();
    Adapter::Guard("GetIDTokenResult", [&] {
        if (auto json = Adapter::Call<std::string>("get_id_token_result_adapter"); !json.empty())
            result = std::make_shared<QOVAIDTokenResult>(json);
    });
    return result;
}

std::shared_ptr<QOVAAuthResult> QOVAAuth::GetWakeUpAuthResult()
{
    std::shared_ptr<QOVAAuthResult> result;
    Adapter::Guard("GetWakeUpAuthResult", [&] { result = QOVAMessageCenter::Instance()->GetWakeUpLoginRet(); });
    return result;
}

void QOVAAuth::ClearWakeUpLoginRet()
{
    QOVAMessageCenter::Instance()->ClearWakeUpLoginRet();
}

void QOVAAuth::EnterGame()
{
    Adapter::Guard("EnterGame", [] {
        auto login = GetAuthResult();
        if (!login)
            throw std::runtime_error("nobody is signed in");
        login->MethodId = CurrentAuthMethod;
        AuthResultEvents.Deliver(login);
    });
}

void QOVAAuth::EnterGameFailed(const std::shared_ptr<QOVAAuthResult>& ret)
{
    Adapter::Guard("EnterGameFailed", [&] {
        if (!ret)
            throw std::runtime_error("there is no result to hand on");
        ret->MethodId = CurrentAuthMethod;
        AuthResultEvents.Deliver(ret);
    });
}

void QOVAAuth::LoginWithMappedChannel(const Text&, const Text&, const JsonText&)
{
    QOVALog::LogWarning("function not support");
}
void QOVAAuth::BuildMapWithLoggedinChannel()
{
    QOVALog::LogWarning("function not support");
}
void QOVAAuth::RevokeChannelToken()
{
    QOVALog::LogWarning("function not support");
}
void QOVAAuth::CancelLogin(const Text&, const std::string&) {}
std::string QOVAAuth::GetAuthEncryptData()
{
    return "";
}
bool QOVAAuth::SetAuthEncryptData(const Text&, bool)
{
    return false;
}

void QOVAAuth::OnAuthResult(const std::string& json)
{
    AuthResultEvents.ReportNone();
    auto result = std::make_shared<QOVAAuthResult>(json);
    switch (static_cast<QOVAMethodID>(result->MethodId)) {
    case QOVAMethodID::QOVA_AUTH_LOGIN:
    case QOVAMethodID::QOVA_AUTH_REGISTER:
    case QOVAMethodID::QOVA_AUTH_LOGIN_WITH_VERIFY_CODE:
    case QOVAMethodID::QOVA_AUTH_LOGIN_FOR_OV:
        CurrentAuthMethod = static_cast<int32_t>(QOVAMethodID::OV_LOGIN_ENTER_GAME);
        break;
    case QOVAMethodID::QOVA_AUTH_AUTOLOGIN:
    case QOVAMethodID::QOVA_AUTH_AUTOLOGIN_FOR_OV:
        CurrentAuthMethod = static_cast<int32_t>(QOVAMethodID::OV_AUTOLOGIN_ENTER_GAME);
        break;
    case QOVAMethodID::QOVA_AUTH_BIND_WITH_VERIFY_CODE:
        CurrentAuthMethod = static_cast<int32_t>(QOVAMethodID::OV_BIND_ENTER_GAME);
        break;
    default:
        break;
    }
    AuthResultEvents.Deliver(result);
}

namespace {
// It comes as a text. A query that failed has none.
void TakeProfile(QOVAAccountResult& result)
{
    if (result.ExtraJson.value_or("").empty())
        return;
    Adapter::Guard("QueryAccountProfile", [&] {
        result.Profile = std::make_shared<AccountProfile>(*result.ExtraJson);
        result.ExtraJson = "{}";
    });
}

// ModifyProfile sends these parts: without them a new nick name would make the player's birthday 1970-01-01.
void TakeBirthday(AccountProfile& profile)
{
    if (const auto birthday = tessel::Calendar::Parse(profile.Birthday.value_or("") + " 00:00:00")) {
        const auto [year, month, day] = birthday->GetDate();
        profile.BirthdayYear = year, profile.BirthdayMonth = month, profile.BirthdayDay = day;
    }
}
} // namespace

void QOVAAuth::OnAccountResult(const std::string& json, int32_t methodId)
{
    auto result = std::make_shared<QOVAAccountResult>(json);
    if (methodId == static_cast<int32_t>(QOVAMethodID::QOVA_AUTH_QUERY_ACCOUNT_PROFILE))
        TakeProfile(*result);
    if (result->Profile)
        TakeBirthday(*result->Profile);
    AccountEvents.ReportNone();
    AccountEvents.Deliver(result);
}

} // namespace QOVA
