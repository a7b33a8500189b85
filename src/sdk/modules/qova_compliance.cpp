#include "src/sdk/modules/qova_compliance.h"

namespace QOVA {

const Properties QOVAComplianceResult::s_Properties = {
    Prop<&QOVAComplianceResult::AdultStatus>("AdultStatus", "adult_check_status"),
    Prop<&QOVAComplianceResult::ParentCertificateStatus>("ParentCertificateStatus", "parent_certificate_status"),
    Prop<&QOVAComplianceResult::ParentCertificateStatusExpiration>("ParentCertificateStatusExpiration",
                                                                   "parent_certificate_status_expiration"),
    Prop<&QOVAComplianceResult::EUUserAgreeStatus>("EUUserAgreeStatus", "eu_user_agree_status"),
    Prop<&QOVAComplianceResult::CountryCode>("CountryCode", "code"),
    Prop<&QOVAComplianceResult::AdultAge>("AdultAge", "adult_age"),
    Prop<&QOVAComplianceResult::GameGrade>("GameGrade", "game_grade"),
    Prop<&QOVAComplianceResult::CertificateType>("CertificateType", "certificate_type"),
    Prop<&QOVAComplianceResult::AdultStatusExpiration>("AdultStatusExpiration", "adult_check_status_expiration"),
    Prop<&QOVAComplianceResult::TS>("TS", "ts"),
    Prop<&QOVAComplianceResult::IsEEA>("IsEEA", "is_eea"),
    Prop<&QOVAComplianceResult::Region>("Region", "region"),
    Prop<&QOVAComplianceResult::Email>("Email", "email"),
    Prop<&QOVAComplianceResult::RealNameAuthStatus>("RealNameAuthStatus", "realname_auth_status"),
    Prop<&QOVAComplianceResult::NeedRealNameAuth>("NeedRealNameAuth", "need_realname_auth"),
    Prop<&QOVAComplianceResult::NeedOVCert>("NeedOVCert", "is_need_ov_cert"),
};

bool QOVACompliance::SetUserProfile(const Text& gameID, const Text& openID, const Text& token, int32_t channelID,
                                    const Text& region)
{
    return Adapter::Ask("SetUserProfile", false, "set_user_profile_adapter", gameID, openID, token, channelID, region);
}
void QOVACompliance::QueryUserStatus()
{
    Adapter::Guarded("QueryUserStatus", "query_user_status_adapter");
}
void QOVACompliance::SetAdulthood(ComplianceAgeStatus status)
{
    Adapter::Guarded("SetAdulthood", "set_adulthood_adapter", status);
}
void QOVACompliance::SetEUAgreeStatus(ComplianceAgreeStatus status)
{
    Adapter::Guarded("SetEUAgreeStatus", "set_eu_agree_status_adapter", status);
}
void QOVACompliance::SendEmail(const Text& email, const Text& userName)
{
    Adapter::Guarded("SendEmail", "send_email_adapter", email, userName);
}
void QOVACompliance::CommitBirthday(const Text& birthday)
{
    Adapter::Guarded("CommitBirthday", "commit_birthday_adapter", birthday);
}
void QOVACompliance::SetParentCertificateStatus(ComplianceParentCertificateStatus status)
{
    Adapter::Guarded("SetParentCertificateStatus", "set_parent_certificate_status_adapter", status);
}
void QOVACompliance::QueryIsEEA(const Text& region)
{
    Adapter::Guarded("QueryIsEEA", "query_is_eea", region);
}
void QOVACompliance::VerifyCreditCard()
{
    Adapter::Guarded("VerifyCreditCard", "verify_credit_card_adapter");
}
bool QOVACompliance::Init()
{
    return Adapter::Ask("Init", false, "compliance_init_adapter");
}
bool QOVACompliance::Init(const Text& gameID, const Text& openID, const Text& token, int32_t channelID)
{
    return Adapter::Ask("Init", false, "compliance_init_with_params_adapter", gameID, openID, token, channelID);
}
void QOVACompliance::SetUserInfo(const Text& region, ComplianceAgeStatus status)
{
    Adapter::Guarded("SetUserInfo", "compliance_set_user_info_with_age_adapter", region, status);
}
void QOVACompliance::SetUserInfo(const Text& region, const Text& birthday)
{
    Adapter::Guarded("SetUserInfo", "compliance_set_user_info_with_birthday_adapter", region, birthday);
}
void QOVACompliance::QueryUserInfo()
{
    Adapter::Guarded("QueryUserInfo", "compliance_query_user_info_adapter");
}
void QOVACompliance::QueryStrategy(const Text& region)
{
    Adapter::Guarded("QueryStrategy", "compliance_query_strategy_adapter", region);
}
void QOVACompliance::VerifyRealName()
{
    Adapter::Guarded("VerifyRealName", "verify_real_name_adapter");
}
void QOVACompliance::QueryUserInfoWithOpenId(const Text& openid, bool isOpenId, int32_t channelId)
{
    Adapter::Guarded("QueryUserInfoWithOpenId", "query_user_info_with_openid_adapter", openid, isOpenId, channelId);
}

void QOVACompliance::VerifyParentAndCertificate()
{
    QOVALog::LogWarning("function not support");
}

} // namespace QOVA
