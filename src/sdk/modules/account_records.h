// What the account module answers and sends.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"

namespace QOVA {

// Sent by registering and by changing the profile, and held by QOVAAccountResult. A Text is an
// optional string: the ones without an initializer start as none, the others as an empty text.
struct AccountProfile : JsonSerializable {
    QOVA_RECORD(AccountProfile, JsonSerializable)
    Text UserName, Birthday;
    int32_t IsReceiveEmail = 0;
    Text Region, LangType, ExtraJson;
    Text Email = "", Phone = "", PhoneAreaCode = "";
    // Starts at -1, so an untouched field differs from a 0 that was given.
    int32_t AccountType = -1;
    Text NickName = "";
    int32_t UsernamePassVerify = -1;

    // No part of the JSON; answers set them. Registering and changing the profile make Birthday of them.
    int32_t BirthdayYear = 1970, BirthdayMonth = 1, BirthdayDay = 1;
};

// Numbers start at 0 and texts at none, so an unset text can be told from an empty one, but an
// unset number not from a 0.
struct QOVAAuthResult : QOVABaseResult {
    QOVA_RECORD(QOVAAuthResult, QOVABaseResult)
    Text OpenId, Token;
    int64_t TokenExpire = 0;
    int32_t FirstLogin = 0;
    Text RegChannelDis, UserName;
    int32_t Gender = 0;
    Text Birthdate, PictureUrl, Pf, PfKey;
    bool NeedRealNameAuth = false;
    int32_t ChannelID = 0;
    Text Channel, ChannelInfo, ConfirmCode, BindList, LegalDocumentsAcceptedVersion;
    int32_t DeleteAccountStatus = 0;
    Text DeleteAccountInfo;
    int32_t DeleteOVAccountStatus = 0;
    Text TransferCode;
    int64_t TransferCodeExpire = 0;
    Text Email;
};

// Profile starts as null, and registering or changing the profile with a null one throws, so check
// it before passing it on.
struct QOVAAccountResult : QOVABaseResult {
    QOVA_RECORD(QOVAAccountResult, QOVABaseResult)
    std::shared_ptr<AccountProfile> Profile;
    int32_t ChannelID = 0;
    Text Channel, SeqID, Username, Uid, Token;
    int64_t Expiretime = 0;
    int32_t IsRegister = 0, IsSetPassword = 0, IsReceiveEmail = 0;
    int64_t VerifyCodeExpireTime = 0;
    bool RequestIsLogin = false;
    int32_t CanBind = 0, IsUserNameAvailable = 0;
    Text TosAcceptanceVersion, PpAcceptanceVersion;
    int64_t TosAcceptanceTime = 0, PpAcceptanceTime = 0;
    int32_t LoginDays = 0;
    // Nothing in the record ties such a flag to the text after it; code that fills one has to fill
    // the other.
    bool HasGameSaccUid = false;
    Text GameSaccUid;
    bool HasGameSaccOpenId = false;
    Text GameSaccOpenId;
    bool HasOVUid = false;
    Text OVUid;
    bool HasOVOpenId = false;
    Text OVOpenId;
    bool NeedNotify = false;
    Text UserAgreedGameTos, UserAgreedGamePP, UserAgreedOvPP, UserAgreedOvDt, UserAgreedOvTos;
};

struct QOVAIDTokenResult : QOVABaseResult {
    QOVA_RECORD(QOVAIDTokenResult, QOVABaseResult)
    Text IdToken;
};

} // namespace QOVA
