// The bridge to the SDK's account functions and to the account portal. Each request makes one call; co_await gives its
// answer. A newer request of a kind ends the one before.
#pragma once
#include "src/gamenative/orrinvale.h"
#include "src/login/account/auth_records.h"
#include "src/login/account/sdk_request.h"

struct AuthHelper {
    static constexpr int64_t TimeOutSec = 320;           // a player may be typing into a provider's page
    static constexpr int64_t TimeOutSec_Unimportant = 5; // for the location

    template <class T>
    using Request = std::shared_ptr<SdkRequest<T>>;

    static void RegisterObservers();
    static void UnRegisterObservers(); // ends all requests: nobody would hear their answers
    static void Forget();              // everything, when the engine stops

    // These three make no call when the player is signed in that way already.
    static Request<SignInAnswer> AutoAuth();
    static Request<SignInAnswer> ManualAuth(int32_t channelID);
    static Request<SignInAnswer> ManualAuthWithCustomAccount(CustomAccountForm customAccountInfo);
    static void NotifyLogout();

    static Request<AccountAnswer> RequestVerifyCode(const std::string& account, MobileVerifyCodeType codeType,
                                                    const std::string& phoneAreaCode, const std::string& extraJson);
    static Request<AccountAnswer> ResetPasswordWithVerifyCode(const std::string& account, const std::string& verifyCode,
                                                              const std::string& phoneAreaCode,
                                                              const std::string& newPassword,
                                                              const std::string& extraJson);
    static Request<std::string> RequestLBS(); // the code of the region where the player's address lies

    // The portal: its start, and the two ways to sign in through it, which take as long as the player does.
    static Request<OVEventType> RequestOvInit();
    static Request<SignInAnswer> OvAutoAuth();
    static Request<SignInAnswer> OpenOvUI();
    static std::string OvChannelId();
    static std::string GetSDKLanguage(); // the current language, as the portal names it
};
