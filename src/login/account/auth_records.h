// The channels through which a player signs in, the form of the publisher's own account, and how requests end.
#pragma once
#include "src/sdk/adapter/qova_codes.h"

#include <memory>
#include <string>

// Ids pass as plain numbers: that of the publisher's own account comes from the configuration.
enum MobileClientLoginChannel : int32_t {
    MCLC_NONE = -1,
    MCLC_PC = 0,
    MCLC_MV = 1,
    MCLC_JX = 2,
    MCLC_GUEST = 3,
    MCLC_FACEBOOK = 4,
    MCLC_GAME_CENTER = 5,
    MCLC_GOOGLE_PLAY = 6,
    MCLC_TWITTER = 9,
    MCLC_GARENA = 10,
    MCLC_SELF = 11,
    MCLC_KESTROM = 12,
    MCLC_NINTENDO = 13,
    MCLC_LINE = 14,
    MCLC_APPLE = 15,
    MCLC_DMM = 30,
    MCLC_QRCODE = 1000,
    MCLC_AUTO = 1001, // the account that the SDK remembers
};
std::string ChannelName(int32_t channel); // for the log; the number when it has none

enum class MobileVerifyCodeType : int32_t { Register, ResetPassword, Login, ModifyAccount };
enum class AuthQOVACustomAccountType : int32_t { UNKNOWN, REG_THEN_AUTH, AUTH_WITH_PASS, AUTH_WITH_VERIFYCODE };

struct AuthQOVACustomAccountInfo {
    AuthQOVACustomAccountType authType = AuthQOVACustomAccountType::UNKNOWN;
    std::string account; // an e-mail address or a phone number
    std::string password, verifyCode, phoneAreaCode;

    // For a registration.
    std::string userName;
    int32_t birthdayYear = 1970, birthdayMonth = 1, birthdayDay = 1;
    std::string region, extraJson;
};
using CustomAccountForm = std::shared_ptr<AuthQOVACustomAccountInfo>; // none for other channels

// A sign-in as the SDK's former generation told it. No step fills it.
struct VORSKAuthInfo {
    int32_t flag = 0;
    std::string desc;
    int32_t platform = 0;
    std::string open_id, user_id, pf, pf_key, m_token;
};

// How a request about an account ended. Without an answer it is a network error.
struct AccountAnswer {
    int32_t retCode = QOVA::QOVAErrorCode::NETWORK_ERROR;
    int32_t thirdCode = 0; // of the channel or service behind the SDK
};

struct SignInAnswer : AccountAnswer {
    bool IsAuthSuccess() const { return retCode == 0 && !openID.empty() && !token.empty(); }

    int32_t channelID = MCLC_NONE;
    std::string openID, token;
};
