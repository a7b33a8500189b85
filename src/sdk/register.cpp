/*
 * Makes the SDK's records, enumerations, calls and services known to the type registry under the
 * names that scripts use. RegisterSdk is the entry: it resets the state of QOVASDK, describes the
 * records and enumerations, then the API and the message center, and last the services. What is
 * left out here stays invisible to code that walks the registry, as the fuzz harness does through
 * Type::All and Type::Find.
 */
#include "src/sdk/register.h"

#include "src/sdk/modules/qova_api.h"
#include "src/sdk/modules/qova_message_center.h"
#include "src/sdk/modules/qova_sdk.h"
#include "src/sdk/reports/data_point.h"
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"
#include "src/sdk/services/custom_http_dns_service.h"
#include "src/sdk/services/get_qr_local.h"
#include "src/sdk/services/store_review_manager.h"

namespace QOVA {

namespace {

// The second template argument is the C++ base and has to agree with the struct: QOVAToolsResult
// derives from QOVABaseResult, RewardsItem directly from JsonSerializable. The records of the
// tools and the web view list their fields in s_Properties, so a new field is added there and a
// new record here.
void DescribeRecords()
{
    // The root comes first, then QOVABaseResult, so that a base is described before the records
    // that name it.
    DescribeJsonSerializable();
    DescribeRecord<QOVABaseResult, JsonSerializable>("QOVA.QOVABaseResult");
    DescribeRecord<QOVAAuthResult, QOVABaseResult>("QOVA.QOVAAuthResult");
    DescribeRecord<QOVAAccountResult, QOVABaseResult>("QOVA.QOVAAccountResult");
    DescribeRecord<QOVAIDTokenResult, QOVABaseResult>("QOVA.QOVAIDTokenResult");
    DescribeRecord<QOVAToolsResult, QOVABaseResult>("QOVA.QOVAToolsResult");
    DescribeRecord<QOVADeviceLevelResult, QOVABaseResult>("QOVA.QOVADeviceLevelResult");
    DescribeRecord<QOVAComplianceResult, QOVABaseResult>("QOVA.QOVAComplianceResult");
    DescribeRecord<QOVACustomerUserProfile, JsonSerializable>("QOVA.QOVACustomerUserProfile");
    DescribeRecord<QOVACustomerResult, QOVABaseResult>("QOVA.QOVACustomerResult");
    DescribeRecord<QOVAFriendReqInfo, JsonSerializable>("QOVA.QOVAFriendReqInfo");
    DescribeRecord<QOVAGroupReqInfo, JsonSerializable>("QOVA.QOVAGroupReqInfo");
    DescribeRecord<QOVAPersonInfo, JsonSerializable>("QOVA.QOVAPersonInfo");
    DescribeRecord<QOVAFriendResult, QOVABaseResult>("QOVA.QOVAFriendResult");
    DescribeRecord<QOVANoticePicture, JsonSerializable>("QOVA.QOVANoticePicture");
    DescribeRecord<QOVANoticeContent, JsonSerializable>("QOVA.QOVANoticeContent");
    DescribeRecord<QOVANoticeInfo, JsonSerializable>("QOVA.QOVANoticeInfo");
    DescribeRecord<QOVANoticeResult, QOVABaseResult>("QOVA.QOVANoticeResult");
    DescribeRecord<QOVALocalNotification, JsonSerializable>("QOVA.QOVALocalNotification");
    DescribeRecord<QOVAPushResult, QOVABaseResult>("QOVA.QOVAPushResult");
    DescribeRecord<QOVAPermissionResult, QOVABaseResult>("QOVA.QOVAPermissionResult");
    DescribeRecord<QOVADirTreeResult, QOVABaseResult>("QOVA.QOVADirTreeResult");
    DescribeRecord<QOVADirTreeNode, JsonSerializable>("QOVA.QOVADirTreeNode");
    DescribeRecord<QOVAExtendResult, QOVABaseResult>("QOVA.QOVAExtendResult");
    DescribeRecord<QOVALBSIPInfoResult, QOVABaseResult>("QOVA.QOVALBSIPInfoResult");
    // This and the next are the parts of BindRewardResult: its EventsList holds EventsInfoItem
    // entries, and their Rewards hold RewardsItem entries. Each of the three has its own line.
    DescribeRecord<RewardsItem, JsonSerializable>("QOVA.RewardsItem");
    DescribeRecord<EventsInfoItem, JsonSerializable>("QOVA.EventsInfoItem");
    DescribeRecord<QOVAAccelerateNetworkInfo, JsonSerializable>("QOVA.QOVAAccelerateNetworkInfo");
    DescribeRecord<QOVACutoutRect, JsonSerializable>("QOVA.QOVACutoutRect");
    DescribeRecord<QOVACutoutInfo, QOVABaseResult>("QOVA.QOVACutoutInfo");
    DescribeRecord<QOVADNSResult, QOVABaseResult>("QOVA.QOVADNSResult");
    DescribeRecord<QOVADetectNetworkResult, QOVABaseResult>("QOVA.QOVADetectNetworkResult");
    DescribeRecord<QOVAStartUdpSocketResult, QOVABaseResult>("QOVA.QOVAStartUdpSocketResult");
    DescribeRecord<BindRewardResult, QOVABaseResult>("QOVA.BindRewardResult");
    DescribeRecord<QOVAAccelerateNetworkResult, QOVABaseResult>("QOVA.QOVAAccelerateNetworkResult");
    DescribeRecord<QOVAAcceleratorTestLog, QOVABaseResult>("QOVA.QOVAAcceleratorTestLog");
    DescribeRecord<QOVABestIPInfo, JsonSerializable>("QOVA.QOVABestIPInfo");
    DescribeRecord<QOVABestIPResult, QOVABaseResult>("QOVA.QOVABestIPResult");
    DescribeRecord<SourceIPInfo, JsonSerializable>("QOVA.SourceIPInfo");
    DescribeRecord<QOVASourceIPReqInfo, JsonSerializable>("QOVA.QOVASourceIPReqInfo");
    DescribeRecord<QOVAWebViewResult, QOVABaseResult>("QOVA.QOVAWebViewResult");
    // The one record described without a base. Its fields are given one by one, so a new field
    // needs its own .Data line to be known here.
    DescribeRecord<AccountProfile>("QOVA.AccountProfile")
        .Data("BirthdayYear", &AccountProfile::BirthdayYear)
        .Data("BirthdayMonth", &AccountProfile::BirthdayMonth)
        .Data("BirthdayDay", &AccountProfile::BirthdayDay);
}

// Each constant gets its script name as a string and its value from the enumerator. A changed
// number follows by itself, but a new enumerator needs a line here, and a changed string breaks
// the scripts that use the old one.
void DescribeEnumerations()
{
    using tessel::Describe;
    DescribeQovaCodes();
    using W = QOVAWebViewOrientation;
    // The values passed on are 1 for Auto, 2 for Portrait and 3 for Landscape.
    Describe<W>("QOVA.QOVAWebViewOrientation")
        .Constant("Auto", W::Auto)
        .Constant("Portrait", W::Portrait)
        .Constant("Landscape", W::Landscape);
    using V = VerifyCodeType;
    Describe<V>("QOVA.VerifyCodeType")
        .Constant("Register", V::Register)
        .Constant("ResetPassword", V::ResetPassword)
        .Constant("Login", V::Login)
        .Constant("ModifyAccount", V::ModifyAccount)
        .Constant("UnBindOV", V::UnBindOV)
        .Constant("UnBindThirdChannel", V::UnBindThirdChannel);
    using G = ComplianceAgeStatus;
    // UnKnown is also a name in the two enumerations that follow. Each takes it from its own C++
    // type, so the three need not have the same number.
    Describe<G>("QOVA.ComplianceAgeStatus")
        .Constant("BelowGrade", G::BelowGrade)
        .Constant("Minor", G::Minor)
        .Constant("UnKnown", G::UnKnown)
        .Constant("Adult", G::Adult);
    using C = ComplianceAgreeStatus;
    Describe<C>("QOVA.ComplianceAgreeStatus")
        .Constant("Deny", C::Deny)
        .Constant("UnKnown", C::UnKnown)
        .Constant("Agree", C::Agree);
    using P = ComplianceParentCertificateStatus;
    Describe<P>("QOVA.ComplianceParentCertificateStatus")
        .Constant("Deny", P::Deny)
        .Constant("UnKnown", P::UnKnown)
        .Constant("Agree", P::Agree);
    using L = QOVACrashLevel;
    Describe<L>("QOVA.QOVACrashLevel")
        .Constant("LogLevelSilent", L::LogLevelSilent)
        .Constant("LogLevelError", L::LogLevelError)
        .Constant("LogLevelWarn", L::LogLevelWarn)
        .Constant("LogLevelInfo", L::LogLevelInfo)
        .Constant("LogLevelDebug", L::LogLevelDebug)
        .Constant("LogLevelVerbose", L::LogLevelVerbose);
}

} // namespace

} // namespace QOVA

// Has to run before anything looks up these types by name: the fuzz harness calls it after
// Engine::Start and before it registers observers through Type::Find("QOVAAPI").
void RegisterSdk()
{
    QOVA::QOVASDK::initialized = QOVA::QOVASDK::isRunning = false; // there may have been a run in this process
    // Records and enumerations go first, ahead of the API whose observers receive those records.
    QOVA::DescribeRecords();
    QOVA::DescribeEnumerations();
    QOVA::DescribeQovaApi();
    QOVA::DescribeMessageCenter();
    GameStore::DescribeStoreReview();
    DescribeCirrelLuaHelper();
    DescribeDataPoints();
    DescribeHttpDnsService();
    DescribeQrCodes();
    DescribeUAReportHelper();
}
