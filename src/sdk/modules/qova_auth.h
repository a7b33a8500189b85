// The account module: sign-in, binding, the publisher's own account and its documents. Most answers come later, to the
// observers.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/account_records.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

struct QOVAAuth {
    // Sign-in, sign-out and binding. Permissions are the channel's own list.
    static void AutoLogin();
    static void Login(const Text& channel, const std::string& permissions = "", const JsonText& extraJson = {});
    static void Logout(const std::string& channel = "", bool channelOnly = false);
    static void Bind(const Text& channel, const std::string& permissions = "", const JsonText& extraJson = {});
    static void Unbind(int32_t channelid, const std::string& uid = "", const JsonText& extraJson = {});
    static void QueryCanBind(int32_t channelid, int32_t account_type, int32_t account_plat_type, const Text& account,
                             const Text& phone_area_code, const JsonText& extra_json = {});
    static void SetAccountInfo(const Text& channel, int32_t channelId, const Text& langType, int32_t accountPlatType,
                               const JsonText& extraJson = {});
    static void ResetGuest();
    static void QueryUserInfo();
    static void QueryBindInfo();
    static void LoginWithConfirmCode(int32_t actionType = 0, const std::string& confirmcode = "",
                                     const JsonText& extraJson = {});
    static void RequestLoginWithConfirmCode(int32_t actionType, const Text& confirmCode, const Text& extraJson);
    static void RequestLoginWithConfirmCodeForMail(const Text& channelId, const Text& confirmCode,
                                                   const Text& extraJson);
    static void RequestBindDataForAccount(const Text& uid, const Text& token, const Text& extraJson);
    static void LoginUsingPluginCache();
    static void BindUsingPluginCache();
    static void AutoLoginForOV();
    static void LoginForOV(const Text& channel, const std::string& permissions = "", const JsonText& extraJson = {});
    static void LaunchAccountUI(int32_t type, const Text& extraJson);
    static bool SwitchUser(bool useLaunchUser);

    // The current login, read at once; none when nobody is signed in.
    static std::shared_ptr<QOVAAuthResult> GetAuthResult();
    static std::shared_ptr<QOVAAuthResult> GetWakeUpAuthResult();
    static void ClearWakeUpLoginRet();
    // Hand the login to the observers once more, marked as the kind of entering the game that came last.
    static void EnterGame();
    static void EnterGameFailed(const std::shared_ptr<QOVAAuthResult>& ret);

    // The publisher's own account. Account types: 1 e-mail, 2 phone.
    static void Register(const Text& account, const Text& password, int32_t accountType, const Text& verifyCode,
                         const Text& phoneAreaCode = "86", const Text& profileJson = "",
                         const JsonText& extraJson = {});
    static void RequestVerifyCode(const Text& account, int32_t codeType, int32_t accountType,
                                  const Text& phoneAreaCode = "86", const JsonText& extraJson = {});
    static void QueryVerifyCodeStatus(const Text& account, int32_t accountType, const Text& verifyCode,
                                      int32_t codeType, const Text& phoneAreaCode, const JsonText& extraJson = {});
    static void ResetPassword(int32_t verifyType, const Text& account, const Text& password, const Text& oldPassword,
                              int32_t accountType, const Text& verifyCode, const Text& phoneAreaCode = "86",
                              const JsonText& extraJson = {});
    static void ModifyAccount(int32_t verifyType, const Text& account, const Text& password, int32_t accountType,
                              const Text& verifyCode, const Text& accountModify, const Text& verifyCodeModify,
                              int32_t accountTypeModify, const Text& phoneAreaCode = "86",
                              const Text& phoneAreaCodeModify = "86", const JsonText& extraJson = {});
    static void QueryRegisterStatus(const Text& account, int32_t accountType, const Text& phoneAreaCode,
                                    const JsonText& extraJson = {});
    static void QueryIsReceiveEmail(const Text& account, int32_t accountType, const Text& phoneAreaCode,
                                    const JsonText& extraJson = {});
    static void ChangeIsReceiveEmail(int32_t recvEmail);
    static void QueryUserNameStatus(const Text& userName);
    static void ModifyProfile(const Text& profileJson);
    static void QueryAccountProfile();
    static void QueryAccountRegistrationInfo();
    static void RequestAccountInfo(const Text& extraJson);
    static void RequestGetRecentLoginDays(const Text& recentDay, const Text& extraJson);
    static void QueryLoginRecord();

    // Documents, transfer codes, deletion, the ID token.
    static void QueryDataProtectionAcceptance();
    static void ModifyDataProtectionAcceptance(const Text& tos_ver, const Text& pp_ver);
    static void QueryLegalDocumentsAcceptedVersion();
    static void ModifyLegalDocumentsAcceptedVersion(const Text& version);
    static void QueryNeedUpgradeAndProvisionInfo();
    static void SetProvision(const Text& user_agreed_game_tos, const Text& user_agreed_game_pp,
                             const Text& user_agreed_ov_pp, const Text& user_agreed_ov_dt,
                             const Text& user_agreed_ov_tos, int32_t is_recv_email);
    static void UpgradeSaccToOV();
    static void GetOVUidAndTokenForAdultCert();
    static void GenerateTransferCode(const Text& password);
    static void QueryTransferCode();
    static void TransferAccount(const Text& transferCode, const Text& password);
    static void CancelAccountDeletion();
    static void CancelOVAccountDeletion();
    static void QueryIDToken();
    static std::shared_ptr<QOVAIDTokenResult> GetIDTokenResult();

    // Not to be had on this platform.
    static void LoginWithMappedChannel(const Text& channel, const Text& permission, const JsonText& extraJson = {});
    static void BuildMapWithLoggedinChannel();
    static void RevokeChannelToken();
    static void CancelLogin(const Text& channel, const std::string& extra_josn = "");
    static std::string GetAuthEncryptData();
    static bool SetAuthEncryptData(const Text& encryptData, bool overwrite);

    // For the result hub.
    static void OnAuthResult(const std::string& json);
    static void OnAccountResult(const std::string& json, int32_t methodId);

    inline static ResultEvents<QOVABaseResult> AuthBaseResultEvents{"No callback for AuthBaseResultEvent !"};
    inline static ResultEvents<QOVAAuthResult> AuthResultEvents{"No callback for AuthResultEvent !"};
    inline static ResultEvents<QOVAAccountResult> AccountEvents{"No callback for AccountEvent !"};
    inline static ResultEvents<QOVAIDTokenResult> IDTokenResultEvents{"No callback for OnTokenIdResult !"};
    QOVA_OBSERVERS(AddAuthBaseResultObserver, RemoveAuthBaseResultObserver, AuthBaseResultEvents)
    QOVA_OBSERVERS(AddAuthResultObserver, RemoveAuthResultObserver, AuthResultEvents)
    QOVA_OBSERVERS(AddAccountResultObserver, RemoveAccountResultObserver, AccountEvents)
    QOVA_OBSERVERS(AddIDTokenResultObserver, RemoveIDTokenResultObserver, IDTokenResultEvents)

    inline static int32_t CurrentAuthMethod = 0; // how the game is entered: OV_…_ENTER_GAME of the last login
};

} // namespace QOVA
