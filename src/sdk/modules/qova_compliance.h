// Age, consent and real-name questions. Every answer comes to one list; its MethodId tells which.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

struct QOVAComplianceResult : QOVABaseResult {
    QOVA_RECORD(QOVAComplianceResult, QOVABaseResult)
    int32_t AdultStatus = 0, ParentCertificateStatus = 0;
    Text ParentCertificateStatusExpiration;
    int32_t EUUserAgreeStatus = 0;
    Text CountryCode;
    int32_t AdultAge = 0, GameGrade = 0, CertificateType = 0;
    Text AdultStatusExpiration, TS;
    bool IsEEA = false;
    Text Region, Email;
    int32_t RealNameAuthStatus = 0, NeedRealNameAuth = 0;
    bool NeedOVCert = false;
};

enum class ComplianceAgeStatus : int32_t { BelowGrade = -2, Minor = -1, UnKnown = 0, Adult = 1 };
enum class ComplianceAgreeStatus : int32_t { Deny = -1, UnKnown = 0, Agree = 1 };
enum class ComplianceParentCertificateStatus : int32_t { Deny = -1, UnKnown = 0, Agree = 1 };

struct QOVACompliance {
    static bool SetUserProfile(const Text& gameID, const Text& openID, const Text& token, int32_t channelID,
                               const Text& region);
    static void QueryUserStatus();
    static void SetAdulthood(ComplianceAgeStatus status);
    static void SetEUAgreeStatus(ComplianceAgreeStatus status);
    static void SendEmail(const Text& email, const Text& userName);
    static void CommitBirthday(const Text& birthday);
    static void SetParentCertificateStatus(ComplianceParentCertificateStatus status);
    static void QueryIsEEA(const Text& region);
    static void VerifyCreditCard();
    static bool Init();
    static bool Init(const Text& gameID, const Text& openID, const Text& token, int32_t channelID);
    static void SetUserInfo(const Text& region, ComplianceAgeStatus status);
    static void SetUserInfo(const Text& region, const Text& birthday);
    static void QueryUserInfo();
    static void QueryStrategy(const Text& region);
    static void VerifyRealName();
    static void QueryUserInfoWithOpenId(const Text& openid, bool isOpenId, int32_t channelId);
    static void VerifyParentAndCertificate();

    inline static ResultEvents<QOVAComplianceResult> ComplianceResultEvents{"No callback for ComplianceResultEvents !"};
    QOVA_OBSERVERS(AddComplianceResultObserver, RemoveComplianceResultObserver, ComplianceResultEvents)
};

} // namespace QOVA
