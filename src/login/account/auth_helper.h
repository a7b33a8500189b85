// The bridge to the SDK's account functions and to the account portal. Each routine makes one call and waits for its
// answer or for the end of its time; the caller then reads the results. There is one wait for all of them.
//
// In portal mode nobody waits: the portal talks to the player, and the bridge moves the login on when it is done.
#pragma once
#include "engine/core/routine.h"
#include "src/login/account/auth_records.h"

struct OVBaseEventResult;
namespace QOVA {
struct QOVABaseResult;
struct QOVAAccountResult;
struct QOVALBSIPInfoResult;
} // namespace QOVA

struct AuthHelper {
    static constexpr int64_t TimeOutSec = 320;           // a player may be typing into a provider's page
    static constexpr int64_t TimeOutSec_Unimportant = 5; // for the location

    static void RegisterObservers();
    static void UnRegisterObservers();
    static void Dispose();
    static void Forget();    // everything, when the engine stops
    static void ClearData(); // the results, and the portal mode
    static void ResetWakeupStatus();

    // These three make no call when the player is signed in that way already.
    static tessel::Routine AutoAuth();
    static tessel::Routine ManualAuth(int32_t channelID);
    static tessel::Routine ManualAuthWithCustomAccount(CustomAccountForm customAccountInfo);
    static tessel::Routine RequestVerifyCode(std::string account, MobileVerifyCodeType codeType,
                                             std::string phoneAreaCode, std::string extraJson);
    static tessel::Routine ResetPasswordWithVerifyCode(std::string account, std::string verifyCode,
                                                       std::string phoneAreaCode, std::string newPassword,
                                                       std::string extraJson);
    static tessel::Routine RequestLBS();
    static void NotifyLogout();

    static tessel::Routine RequestOvInit(); // until the portal's first event
    static void OvAutoAuth();               // these two begin the portal mode
    static void OpenOvUI();
    static std::string OvChannelId();
    static std::string GetSDKLanguage(); // the current language, as the portal names it

    static bool IsAuthSuccess() { return GetAuthRet().IsAuthSuccess(); }
    static const AuthInfo& GetAuthRet(); // of the last sign-in

    // Since the last call began; each may be none.
    static std::shared_ptr<QOVA::QOVABaseResult> LoginBaseRet(); // of any kind; a network error after a time-out
    static std::shared_ptr<QOVA::QOVAAuthResult> GetAuth();
    static std::shared_ptr<QOVA::QOVAAccountResult> GetAcc();
    static std::shared_ptr<QOVA::QOVALBSIPInfoResult> GetLBS();
    static std::shared_ptr<OVBaseEventResult> GetOvRslt();
};
