#include "src/sdk/register.h"

#include "src/sdk/custom_http_dns_service.h"
#include "src/sdk/data_point.h"
#include "src/sdk/get_qr_local.h"
#include "src/sdk/k4v_cirrel_lua_helper.h"
#include "src/sdk/qova_api.h"
#include "src/sdk/qova_message_center.h"
#include "src/sdk/qova_sdk.h"
#include "src/sdk/store_review_manager.h"

namespace QOVA {

namespace {

void DescribeRecords()
{
    DescribeJsonSerializable();
#define RECORD(name, base) DescribeRecord<name, base>("QOVA." #name);
    RECORD(QOVABaseResult, JsonSerializable)
    RECORD(QOVAAuthResult, QOVABaseResult) RECORD(QOVAAccountResult, QOVABaseResult)
    RECORD(QOVAIDTokenResult, QOVABaseResult) RECORD(QOVAToolsResult, QOVABaseResult)
    RECORD(QOVADeviceLevelResult, QOVABaseResult) RECORD(QOVAComplianceResult, QOVABaseResult)
    RECORD(QOVACustomerUserProfile, JsonSerializable) RECORD(QOVACustomerResult, QOVABaseResult)
    RECORD(QOVAFriendReqInfo, JsonSerializable) RECORD(QOVAGroupReqInfo, JsonSerializable)
    RECORD(QOVAPersonInfo, JsonSerializable) RECORD(QOVAFriendResult, QOVABaseResult)
    RECORD(QOVANoticePicture, JsonSerializable) RECORD(QOVANoticeContent, JsonSerializable)
    RECORD(QOVANoticeInfo, JsonSerializable) RECORD(QOVANoticeResult, QOVABaseResult)
    RECORD(QOVALocalNotification, JsonSerializable) RECORD(QOVAPushResult, QOVABaseResult)
    RECORD(QOVAPermissionResult, QOVABaseResult) RECORD(QOVADirTreeResult, QOVABaseResult)
    RECORD(QOVADirTreeNode, JsonSerializable) RECORD(QOVAExtendResult, QOVABaseResult)
    RECORD(QOVALBSIPInfoResult, QOVABaseResult) RECORD(RewardsItem, JsonSerializable)
    RECORD(EventsInfoItem, JsonSerializable) RECORD(QOVAAccelerateNetworkInfo, JsonSerializable)
    RECORD(QOVACutoutRect, JsonSerializable)
    RECORD(QOVACutoutInfo, QOVABaseResult) RECORD(QOVADNSResult, QOVABaseResult)
    RECORD(QOVADetectNetworkResult, QOVABaseResult) RECORD(QOVAStartUdpSocketResult, QOVABaseResult)
    RECORD(BindRewardResult, QOVABaseResult) RECORD(QOVAAccelerateNetworkResult, QOVABaseResult)
    RECORD(QOVAAcceleratorTestLog, QOVABaseResult) RECORD(QOVABestIPInfo, JsonSerializable)
    RECORD(QOVABestIPResult, QOVABaseResult) RECORD(SourceIPInfo, JsonSerializable)
    RECORD(QOVASourceIPReqInfo, JsonSerializable) RECORD(QOVAWebViewResult, QOVABaseResult)
#undef RECORD
    DescribeRecord<AccountProfile>("QOVA.AccountProfile")
        .Data("BirthdayYear", &AccountProfile::BirthdayYear)
        .Data("BirthdayMonth", &AccountProfile::BirthdayMonth)
        .Data("BirthdayDay", &AccountProfile::BirthdayDay);
}

// Every operation of the SDK under one name; the number tells how many of the last arguments may be left out.
void DescribeFacade()
{
    using A = QOVAAPI;
    tessel::Describe<A>("QOVA.QOVAAPI")
        .StaticData("IsDebug", &A::IsDebug)
        // Left-out arguments whose start value is no empty one.
        .Static("ModifyDataProtectionAcceptance", +[] { A::ModifyDataProtectionAcceptance(); })
        .Static("ModifyDataProtectionAcceptance", +[](const std::string& v) { A::ModifyDataProtectionAcceptance(v); })
        .Static("ConvertShortUrl", +[](const Text& url) { return A::ConvertShortUrl(url); })
        .Static("StartUdpSocket", +[](const Text& id) { return A::StartUdpSocket(id); })
#define OP(name, optional) .Static(#name, &A::name, optional)
        OP(InitSDK, 0) OP(UpdateSDK, 0) OP(ShutdownSDK, 0) OP(SetSDKDefaultUserStorage, 0)
        OP(SetSDKDefaultSharedStorage, 0) OP(UpdateConfigs, 1) OP(SetKervisAppVersion, 0) OP(LoginWithPassword, 1)
        OP(LoginWithVerifyCode, 2) OP(LoginWithConfirmCode, 0) OP(QueryCanBind, 1) OP(Register, 1)
        OP(ModifyProfile, 0) OP(RequestVerifyCode, 1) OP(QueryVerifyCodeStatus, 1) OP(ResetPasswordWithVerifyCode, 1)
        OP(ResetPasswordWithOldPassword, 1) OP(ModifyAccountWithVerifyCode, 1) OP(ModifyAccountWithPassword, 1)
        OP(ModifyAccountWithLoginState, 1) OP(QueryRegisterStatus, 1) OP(QueryIsReceiveEmail, 1)
        OP(ModifyDataProtectionAcceptance, 0) OP(ConvertShortUrl, 1) OP(StartUdpSocket, 2) OP(SetRewardExtraJson, 1)
        OP(GetRewardExtraJson, 0) OP(ComplianceSetAdulthood, 0) OP(ComplianceSetEUAgreeStatus, 0)
        OP(ComplianceSendEmail, 0) OP(ComplianceSetParentCertificateStatus, 0) OP(QueryIsEEA, 0)
        OP(ComplianceVerifyCreditCard, 0) OP(ComplianceInit, 0) OP(ComplianceInitWithParams, 0)
        OP(ComplianceSetUserInfoWithAgeStatus, 0) OP(ComplianceSetUserInfoWithBirthday, 0)
        OP(ComplianceQueryUserInfo, 0) OP(ComplianceQueryStrategy, 0) OP(ComplianceVerifyRealName, 0)
        OP(ComplianceVerifyParentAndCertificate, 0) OP(QueryUserInfoWithOpenId, 0) OP(ExtendInvoke, 0)
        OP(AddComplianceResultObserver, 0) OP(RemoveComplianceResultObserver, 0) OP(AddExtendResultObserver, 0)
        OP(RemoveExtendResultObserver, 0) OP(AddAccelerateTestLogObserver, 0) OP(RemoveAccelerateTestLogObserver, 0)
        // QOVAAuth
        OP(AutoLogin, 0) OP(Login, 2) OP(Logout, 2) OP(Bind, 2) OP(Unbind, 2) OP(SetAccountInfo, 1) OP(ResetGuest, 0)
        OP(QueryUserInfo, 0) OP(QueryBindInfo, 0) OP(RequestLoginWithConfirmCode, 0)
        OP(RequestLoginWithConfirmCodeForMail, 0) OP(RequestBindDataForAccount, 0) OP(LoginUsingPluginCache, 0)
        OP(BindUsingPluginCache, 0) OP(AutoLoginForOV, 0) OP(LoginForOV, 2) OP(LaunchAccountUI, 0)
        OP(GetAuthResult, 0) OP(EnterGame, 0) OP(EnterGameFailed, 0) OP(ChangeIsReceiveEmail, 0)
        OP(QueryUserNameStatus, 0) OP(QueryAccountProfile, 0) OP(QueryAccountRegistrationInfo, 0)
        OP(RequestAccountInfo, 0) OP(RequestGetRecentLoginDays, 0) OP(QueryLoginRecord, 0)
        OP(QueryDataProtectionAcceptance, 0) OP(QueryLegalDocumentsAcceptedVersion, 0)
        OP(ModifyLegalDocumentsAcceptedVersion, 0) OP(QueryNeedUpgradeAndProvisionInfo, 0) OP(SetProvision, 0)
        OP(UpgradeSaccToOV, 0) OP(GetOVUidAndTokenForAdultCert, 0) OP(GenerateTransferCode, 0)
        OP(QueryTransferCode, 0) OP(TransferAccount, 0) OP(CancelAccountDeletion, 0) OP(CancelOVAccountDeletion, 0)
        OP(QueryIDToken, 0) OP(GetIDTokenResult, 0) OP(LoginWithMappedChannel, 1) OP(BuildMapWithLoggedinChannel, 0)
        OP(RevokeChannelToken, 0) OP(CancelLogin, 1) OP(GetAuthEncryptData, 0) OP(SetAuthEncryptData, 0)
        OP(AddAuthBaseResultObserver, 0) OP(RemoveAuthBaseResultObserver, 0) OP(AddAuthResultObserver, 0)
        OP(RemoveAuthResultObserver, 0) OP(AddAccountResultObserver, 0) OP(RemoveAccountResultObserver, 0)
        OP(AddIDTokenResultObserver, 0) OP(RemoveIDTokenResultObserver, 0)
        // QOVATools
        OP(IsAppInstalled, 1) OP(OpenDeepLink, 0) OP(GetIpByHost, 0) OP(QueryIpByHost, 0) OP(RemoveHostCache, 0)
        OP(SetDNSRegion, 0) OP(GetSDKVersion, 0) OP(GetStoreChannel, 0) OP(StartDetectNetwork, 0)
        OP(ShowRatingAlert, 0) OP(QueryBindRewardStatus, 0) OP(QueryBindRewardListStatus, 1) OP(SendBindReward, 1)
        OP(AddToolsResultObserver, 0) OP(RemoveToolsResultObserver, 0) OP(AddBindRewardResultObserver, 0)
        OP(RemoveBindRewardResultObserver, 0) OP(AddDNSResultObserver, 0) OP(RemoveDNSResultObserver, 0)
        OP(AddDetectNetworkResultObserver, 0) OP(RemoveDetectNetworkResultObserver, 0)
        OP(AddStartUdpSocketResultObserver, 0) OP(RemoveStartUdpSocketResultObserver, 0)
        OP(AddAccelerateNetworkResultObserver, 0) OP(RemoveAccelerateNetworkResultObserver, 0)
        // QOVAAnalytics
        OP(InitAnalytics, 0) OP(InitFirebaseSDK, 0) OP(ReportEvent, 2) OP(ReportRevenue, 2) OP(ReportBinary, 1)
        OP(FlushQOVAEvents, 0) OP(RestartAnalytics, 0) OP(StopAnalytics, 0) OP(GetInstanceID, 0)
        OP(StartTraceRoute, 0) OP(StopTraceRoute, 0) OP(InitCrash, 0) OP(LogCrashInfo, 0) OP(SetCrashUserValue, 0)
        OP(SetCrashUserId, 0) OP(SetCrashCallback, 0) OP(ReportException, 0) OP(MarkSessionLoad, 0)
        OP(SetSessionExtraParam, 0) OP(MarkSessionClosed, 0) OP(PostNetworkLatencyInSession, 0)
        OP(ReportCustomEventStep, 2) OP(ReportLoginStep, 2) OP(ReportPayStep, 2) OP(ReportFunnel, 1)
        OP(ReportFunnelCustomEvent, 1) OP(GetDeviceLevel, 0) OP(TestJudgeCustomDeviceLevel, 1) OP(QueryDeviceLevel, 0)
        OP(SetDeviceLevel, 0) OP(GetDeviceInfo, 0) OP(IsDeviceInfoCollectEnable, 0) OP(CollectionStop, 0)
        OP(CollectionResume, 0) OP(RequestTrackingAuthorization, 0) OP(ZAXInit, 0) OP(ZAXStart, 0) OP(ZAXRefresh, 0)
        OP(ZAXSwitchGuid, 0) OP(ZAXGetExpInfoByLayerCode, 0) OP(ZAXGetExpInfoByName, 0)
        OP(AddCrashBaseResultObserver, 0) OP(RemoveCrashBaseResultObserver, 0) OP(AddDeviceLevelResultObserver, 0)
        OP(RemoveDeviceLevelResultObserver, 0)
        // QOVACustomer
        OP(InitCustomer, 0) OP(UpdateUserInfo, 0) OP(ShowAllFAQSections, 0) OP(ShowFAQSection, 0) OP(ShowSingleFAQ, 0)
        OP(SetLogPath, 0) OP(OpenUnreadMessage, 0) OP(UpdateLanguage, 0) OP(AddCustomerResultObserver, 0)
        OP(RemoveCustomerResultObserver, 0)
        // QOVAPush
        OP(RegisterPush, 0) OP(UnregisterPush, 0) OP(SetTag, 0) OP(DeleteTag, 0) OP(AddLocalNotification, 0)
        OP(ClearLocalNotifications, 0) OP(AddPushBaseResultObserver, 0) OP(RemovePushBaseResultObserver, 0)
        OP(AddPushResultObserver, 0) OP(RemovePushResultObserver, 0)
        // QOVAFriend
        OP(SendMessage, 0) OP(Share, 0) OP(QueryFriends, 0) OP(AddFriendBaseResultObserver, 0)
        OP(RemoveFriendBaseResultObserver, 0) OP(AddFriendResultObserver, 0) OP(RemoveFriendResultObserver, 0)
        // QOVAGroup
        OP(ShowGroupAgreementWindow, 0) OP(ShowGroupChatRoom, 0) OP(AddGroupBaseResultObserver, 0)
        OP(RemoveGroupBaseResultObserver, 0)
        // QOVANotice
        OP(RequestNoticeData, 0) OP(AddNoticeResultObserver, 0) OP(RemoveNoticeResultObserver, 0)
        // QOVAPermission
        OP(RequestPermission, 0) OP(CheckPermissionStatus, 0) OP(GotoSystemSetting, 0) OP(RequestTracking, 0)
        OP(CheckTracking, 0) OP(AddPermissionResultObserver, 0) OP(RemovePermissionResultObserver, 0)
        // QOVADir
        OP(QueryDirTree, 0) OP(QueryDirNode, 0) OP(AddDirTreeResultObserver, 0) OP(RemoveDirTreeResultObserver, 0)
        // QOVADeepLink
        OP(Fetch, 0) OP(SetDeepLinkObserver, 0) OP(RemoveDeepLinkObserver, 0)
        // QOVALBS
        OP(RequestIPInfo, 0) OP(AddLBSIPInfoResultObserver, 0) OP(RemoveLBSIPInfoResultObserver, 0)
        // QOVAWebView
        OP(OpenUrl, 0) OP(OpenUrlInsideGame, 0) OP(GetEncryptUrl, 0) OP(CallJS, 0) OP(AddWebViewResultObserver, 0)
        OP(RemoveWebViewResultObserver, 0)
#undef OP
        ;
    tessel::Describe<QOVAAPIUtils>("QOVA.QOVAAPIUtils")
        .Static("GetAccountType", &QOVAAPIUtils::GetAccountType)
        .Static("GetBirthdayString", &QOVAAPIUtils::GetBirthdayString)
        .Static("AddFireWallRuleWindows", &QOVAAPIUtils::AddFireWallRuleWindows);
}

void DescribeEnumerations()
{
    using tessel::Describe;
    DescribeQovaCodes();
    using W = QOVAWebViewOrientation;
    Describe<W>("QOVA.QOVAWebViewOrientation").Constant("Auto", W::Auto).Constant("Portrait", W::Portrait).Constant("Landscape", W::Landscape);
    using V = VerifyCodeType;
    Describe<V>("QOVA.VerifyCodeType").Constant("Register", V::Register).Constant("ResetPassword", V::ResetPassword)
        .Constant("Login", V::Login).Constant("ModifyAccount", V::ModifyAccount).Constant("UnBindOV", V::UnBindOV)
        .Constant("UnBindThirdChannel", V::UnBindThirdChannel);
    using G = ComplianceAgeStatus;
    Describe<G>("QOVA.ComplianceAgeStatus").Constant("BelowGrade", G::BelowGrade).Constant("Minor", G::Minor)
        .Constant("UnKnown", G::UnKnown).Constant("Adult", G::Adult);
    using C = ComplianceAgreeStatus;
    Describe<C>("QOVA.ComplianceAgreeStatus").Constant("Deny", C::Deny).Constant("UnKnown", C::UnKnown).Constant("Agree", C::Agree);
    using P = ComplianceParentCertificateStatus;
    Describe<P>("QOVA.ComplianceParentCertificateStatus").Constant("Deny", P::Deny).Constant("UnKnown", P::UnKnown).Constant("Agree", P::Agree);
    using L = QOVACrashLevel;
    Describe<L>("QOVA.QOVACrashLevel").Constant("LogLevelSilent", L::LogLevelSilent).Constant("LogLevelError", L::LogLevelError)
        .Constant("LogLevelWarn", L::LogLevelWarn).Constant("LogLevelInfo", L::LogLevelInfo)
        .Constant("LogLevelDebug", L::LogLevelDebug).Constant("LogLevelVerbose", L::LogLevelVerbose);
}

} // namespace

} // namespace QOVA

void RegisterSdk()
{
    QOVA::QOVASDK::initialized = false; // once in a run, also after an earlier run in this process
    QOVA::DescribeRecords();
    QOVA::DescribeEnumerations();
    QOVA::DescribeFacade();
    QOVA::DescribeMessageCenter();
    GameStore::DescribeStoreReview();
    DescribeCirrelLuaHelper();
    DescribeDataPoints();
    DescribeHttpDnsService();
    DescribeQrCodes();
    DescribeUAReportHelper();
}
