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

void DescribeRecords()
{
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
    DescribeRecord<AccountProfile>("QOVA.AccountProfile")
        .Data("BirthdayYear", &AccountProfile::BirthdayYear)
        .Data("BirthdayMonth", &AccountProfile::BirthdayMonth)
        .Data("BirthdayDay", &AccountProfile::BirthdayDay);
}

// Every operation of the SDK under one name.
void DescribeFacade()
{
    using A = QOVAAPI;
    using tessel::Defaults;
    tessel::Describe<A>("QOVA.QOVAAPI")
        .StaticData("IsDebug", &A::IsDebug)
        .Static("InitSDK", &A::InitSDK)
        .Static("UpdateSDK", &A::UpdateSDK)
        .Static("ShutdownSDK", &A::ShutdownSDK)
        .Static("SetSDKDefaultUserStorage", &A::SetSDKDefaultUserStorage)
        .Static("SetSDKDefaultSharedStorage", &A::SetSDKDefaultSharedStorage)
        .Static("UpdateConfigs", &A::UpdateConfigs, Defaults(""))
        .Static("SetKervisAppVersion", &A::SetKervisAppVersion)
        .Static("LoginWithPassword", &A::LoginWithPassword, Defaults(""))
        .Static("LoginWithVerifyCode", &A::LoginWithVerifyCode, Defaults("", 0))
        .Static("LoginWithConfirmCode", &A::LoginWithConfirmCode)
        .Static("QueryCanBind", &A::QueryCanBind, Defaults(nullptr))
        .Static("Register", &A::Register, Defaults(nullptr))
        .Static("ModifyProfile", &A::ModifyProfile)
        .Static("RequestVerifyCode", &A::RequestVerifyCode, Defaults(nullptr))
        .Static("QueryVerifyCodeStatus", &A::QueryVerifyCodeStatus, Defaults(nullptr))
        .Static("ResetPasswordWithVerifyCode", &A::ResetPasswordWithVerifyCode, Defaults(nullptr))
        .Static("ResetPasswordWithOldPassword", &A::ResetPasswordWithOldPassword, Defaults(nullptr))
        .Static("ModifyAccountWithVerifyCode", &A::ModifyAccountWithVerifyCode, Defaults(nullptr))
        .Static("ModifyAccountWithPassword", &A::ModifyAccountWithPassword, Defaults(nullptr))
        .Static("ModifyAccountWithLoginState", &A::ModifyAccountWithLoginState, Defaults(nullptr))
        .Static("QueryRegisterStatus", &A::QueryRegisterStatus, Defaults(nullptr))
        .Static("QueryIsReceiveEmail", &A::QueryIsReceiveEmail, Defaults(nullptr))
        .Static("ModifyDataProtectionAcceptance", &A::ModifyDataProtectionAcceptance, Defaults("0.1", "0.1"))
        .Static("ConvertShortUrl", &A::ConvertShortUrl, Defaults("A"))
        .Static("StartUdpSocket", &A::StartUdpSocket, Defaults(3, nullptr))
        .Static("SetRewardExtraJson", &A::SetRewardExtraJson, Defaults(nullptr))
        .Static("GetRewardExtraJson", &A::GetRewardExtraJson)
        .Static("ComplianceSetAdulthood", &A::ComplianceSetAdulthood)
        .Static("ComplianceSetEUAgreeStatus", &A::ComplianceSetEUAgreeStatus)
        .Static("ComplianceSendEmail", &A::ComplianceSendEmail)
        .Static("ComplianceSetParentCertificateStatus", &A::ComplianceSetParentCertificateStatus)
        .Static("QueryIsEEA", &A::QueryIsEEA)
        .Static("ComplianceVerifyCreditCard", &A::ComplianceVerifyCreditCard)
        .Static("ComplianceInit", &A::ComplianceInit)
        .Static("ComplianceInitWithParams", &A::ComplianceInitWithParams)
        .Static("ComplianceSetUserInfoWithAgeStatus", &A::ComplianceSetUserInfoWithAgeStatus)
        .Static("ComplianceSetUserInfoWithBirthday", &A::ComplianceSetUserInfoWithBirthday)
        .Static("ComplianceQueryUserInfo", &A::ComplianceQueryUserInfo)
        .Static("ComplianceQueryStrategy", &A::ComplianceQueryStrategy)
        .Static("ComplianceVerifyRealName", &A::ComplianceVerifyRealName)
        .Static("ComplianceVerifyParentAndCertificate", &A::ComplianceVerifyParentAndCertificate)
        .Static("QueryUserInfoWithOpenId", &A::QueryUserInfoWithOpenId)
        .Static("ExtendInvoke", &A::ExtendInvoke)
        .Static("AddComplianceResultObserver", &A::AddComplianceResultObserver)
        .Static("RemoveComplianceResultObserver", &A::RemoveComplianceResultObserver)
        .Static("AddExtendResultObserver", &A::AddExtendResultObserver)
        .Static("RemoveExtendResultObserver", &A::RemoveExtendResultObserver)
        .Static("AddAccelerateTestLogObserver", &A::AddAccelerateTestLogObserver)
        .Static("RemoveAccelerateTestLogObserver", &A::RemoveAccelerateTestLogObserver)
        // QOVAAuth
        .Static("AutoLogin", &A::AutoLogin)
        .Static("Login", &A::Login, Defaults("", nullptr))
        .Static("Logout", &A::Logout, Defaults("", false))
        .Static("Bind", &A::Bind, Defaults("", nullptr))
        .Static("Unbind", &A::Unbind, Defaults("", nullptr))
        .Static("SetAccountInfo", &A::SetAccountInfo, Defaults(nullptr))
        .Static("ResetGuest", &A::ResetGuest)
        .Static("QueryUserInfo", &A::QueryUserInfo)
        .Static("QueryBindInfo", &A::QueryBindInfo)
        .Static("RequestLoginWithConfirmCode", &A::RequestLoginWithConfirmCode)
        .Static("RequestLoginWithConfirmCodeForMail", &A::RequestLoginWithConfirmCodeForMail)
        .Static("RequestBindDataForAccount", &A::RequestBindDataForAccount)
        .Static("LoginUsingPluginCache", &A::LoginUsingPluginCache)
        .Static("BindUsingPluginCache", &A::BindUsingPluginCache)
        .Static("AutoLoginForOV", &A::AutoLoginForOV)
        .Static("LoginForOV", &A::LoginForOV, Defaults("", nullptr))
        .Static("LaunchAccountUI", &A::LaunchAccountUI)
        .Static("GetAuthResult", &A::GetAuthResult)
        .Static("EnterGame", &A::EnterGame)
        .Static("EnterGameFailed", &A::EnterGameFailed)
        .Static("ChangeIsReceiveEmail", &A::ChangeIsReceiveEmail)
        .Static("QueryUserNameStatus", &A::QueryUserNameStatus)
        .Static("QueryAccountProfile", &A::QueryAccountProfile)
        .Static("QueryAccountRegistrationInfo", &A::QueryAccountRegistrationInfo)
        .Static("RequestAccountInfo", &A::RequestAccountInfo)
        .Static("RequestGetRecentLoginDays", &A::RequestGetRecentLoginDays)
        .Static("QueryLoginRecord", &A::QueryLoginRecord)
        .Static("QueryDataProtectionAcceptance", &A::QueryDataProtectionAcceptance)
        .Static("QueryLegalDocumentsAcceptedVersion", &A::QueryLegalDocumentsAcceptedVersion)
        .Static("ModifyLegalDocumentsAcceptedVersion", &A::ModifyLegalDocumentsAcceptedVersion)
        .Static("QueryNeedUpgradeAndProvisionInfo", &A::QueryNeedUpgradeAndProvisionInfo)
        .Static("SetProvision", &A::SetProvision)
        .Static("UpgradeSaccToOV", &A::UpgradeSaccToOV)
        .Static("GetOVUidAndTokenForAdultCert", &A::GetOVUidAndTokenForAdultCert)
        .Static("GenerateTransferCode", &A::GenerateTransferCode)
        .Static("QueryTransferCode", &A::QueryTransferCode)
        .Static("TransferAccount", &A::TransferAccount)
        .Static("CancelAccountDeletion", &A::CancelAccountDeletion)
        .Static("CancelOVAccountDeletion", &A::CancelOVAccountDeletion)
        .Static("QueryIDToken", &A::QueryIDToken)
        .Static("GetIDTokenResult", &A::GetIDTokenResult)
        .Static("LoginWithMappedChannel", &A::LoginWithMappedChannel, Defaults(nullptr))
        .Static("BuildMapWithLoggedinChannel", &A::BuildMapWithLoggedinChannel)
        .Static("RevokeChannelToken", &A::RevokeChannelToken)
        .Static("CancelLogin", &A::CancelLogin, Defaults(""))
        .Static("GetAuthEncryptData", &A::GetAuthEncryptData)
        .Static("SetAuthEncryptData", &A::SetAuthEncryptData)
        .Static("AddAuthBaseResultObserver", &A::AddAuthBaseResultObserver)
        .Static("RemoveAuthBaseResultObserver", &A::RemoveAuthBaseResultObserver)
        .Static("AddAuthResultObserver", &A::AddAuthResultObserver)
        .Static("RemoveAuthResultObserver", &A::RemoveAuthResultObserver)
        .Static("AddAccountResultObserver", &A::AddAccountResultObserver)
        .Static("RemoveAccountResultObserver", &A::RemoveAccountResultObserver)
        .Static("AddIDTokenResultObserver", &A::AddIDTokenResultObserver)
        .Static("RemoveIDTokenResultObserver", &A::RemoveIDTokenResultObserver)
        // QOVATools
        .Static("IsAppInstalled", &A::IsAppInstalled, Defaults(nullptr))
        .Static("OpenDeepLink", &A::OpenDeepLink)
        .Static("GetIpByHost", &A::GetIpByHost)
        .Static("QueryIpByHost", &A::QueryIpByHost)
        .Static("RemoveHostCache", &A::RemoveHostCache)
        .Static("SetDNSRegion", &A::SetDNSRegion)
        .Static("GetSDKVersion", &A::GetSDKVersion)
        .Static("GetStoreChannel", &A::GetStoreChannel)
        .Static("StartDetectNetwork", &A::StartDetectNetwork)
        .Static("ShowRatingAlert", &A::ShowRatingAlert)
        .Static("QueryBindRewardStatus", &A::QueryBindRewardStatus)
        .Static("QueryBindRewardListStatus", &A::QueryBindRewardListStatus, Defaults(nullptr))
        .Static("SendBindReward", &A::SendBindReward, Defaults(nullptr))
        .Static("AddToolsResultObserver", &A::AddToolsResultObserver)
        .Static("RemoveToolsResultObserver", &A::RemoveToolsResultObserver)
        .Static("AddBindRewardResultObserver", &A::AddBindRewardResultObserver)
        .Static("RemoveBindRewardResultObserver", &A::RemoveBindRewardResultObserver)
        .Static("AddDNSResultObserver", &A::AddDNSResultObserver)
        .Static("RemoveDNSResultObserver", &A::RemoveDNSResultObserver)
        .Static("AddDetectNetworkResultObserver", &A::AddDetectNetworkResultObserver)
        .Static("RemoveDetectNetworkResultObserver", &A::RemoveDetectNetworkResultObserver)
        .Static("AddStartUdpSocketResultObserver", &A::AddStartUdpSocketResultObserver)
        .Static("RemoveStartUdpSocketResultObserver", &A::RemoveStartUdpSocketResultObserver)
        .Static("AddAccelerateNetworkResultObserver", &A::AddAccelerateNetworkResultObserver)
        .Static("RemoveAccelerateNetworkResultObserver", &A::RemoveAccelerateNetworkResultObserver)
        // QOVAAnalytics
        .Static("InitAnalytics", &A::InitAnalytics)
        .Static("InitFirebaseSDK", &A::InitFirebaseSDK)
        .Static("ReportEvent", &A::ReportEvent, Defaults("", nullptr))
        .Static("ReportRevenue", &A::ReportRevenue, Defaults("", nullptr))
        .Static("ReportBinary", &A::ReportBinary, Defaults(""))
        .Static("FlushQOVAEvents", &A::FlushQOVAEvents)
        .Static("RestartAnalytics", &A::RestartAnalytics)
        .Static("StopAnalytics", &A::StopAnalytics)
        .Static("GetInstanceID", &A::GetInstanceID)
        .Static("StartTraceRoute", &A::StartTraceRoute)
        .Static("StopTraceRoute", &A::StopTraceRoute)
        .Static("InitCrash", &A::InitCrash)
        .Static("LogCrashInfo", &A::LogCrashInfo)
        .Static("SetCrashUserValue", &A::SetCrashUserValue)
        .Static("SetCrashUserId", &A::SetCrashUserId)
        .Static("SetCrashCallback", &A::SetCrashCallback)
        .Static("ReportException", &A::ReportException)
        .Static("MarkSessionLoad", &A::MarkSessionLoad)
        .Static("SetSessionExtraParam", &A::SetSessionExtraParam)
        .Static("MarkSessionClosed", &A::MarkSessionClosed)
        .Static("PostNetworkLatencyInSession", &A::PostNetworkLatencyInSession)
        .Static("ReportCustomEventStep", &A::ReportCustomEventStep, Defaults(0, nullptr))
        .Static("ReportLoginStep", &A::ReportLoginStep, Defaults(0, nullptr))
        .Static("ReportPayStep", &A::ReportPayStep, Defaults(0, nullptr))
        .Static("ReportFunnel", &A::ReportFunnel, Defaults(0))
        .Static("ReportFunnelCustomEvent", &A::ReportFunnelCustomEvent, Defaults(0))
        .Static("GetDeviceLevel", &A::GetDeviceLevel)
        .Static("TestJudgeCustomDeviceLevel", &A::TestJudgeCustomDeviceLevel, Defaults(nullptr))
        .Static("QueryDeviceLevel", &A::QueryDeviceLevel)
        .Static("SetDeviceLevel", &A::SetDeviceLevel)
        .Static("GetDeviceInfo", &A::GetDeviceInfo)
        .Static("IsDeviceInfoCollectEnable", &A::IsDeviceInfoCollectEnable)
        .Static("CollectionStop", &A::CollectionStop)
        .Static("CollectionResume", &A::CollectionResume)
        .Static("RequestTrackingAuthorization", &A::RequestTrackingAuthorization)
        .Static("ZAXInit", &A::ZAXInit)
        .Static("ZAXStart", &A::ZAXStart)
        .Static("ZAXRefresh", &A::ZAXRefresh)
        .Static("ZAXSwitchGuid", &A::ZAXSwitchGuid)
        .Static("ZAXGetExpInfoByLayerCode", &A::ZAXGetExpInfoByLayerCode)
        .Static("ZAXGetExpInfoByName", &A::ZAXGetExpInfoByName)
        .Static("AddCrashBaseResultObserver", &A::AddCrashBaseResultObserver)
        .Static("RemoveCrashBaseResultObserver", &A::RemoveCrashBaseResultObserver)
        .Static("AddDeviceLevelResultObserver", &A::AddDeviceLevelResultObserver)
        .Static("RemoveDeviceLevelResultObserver", &A::RemoveDeviceLevelResultObserver)
        // QOVACustomer
        .Static("InitCustomer", &A::InitCustomer)
        .Static("UpdateUserInfo", &A::UpdateUserInfo)
        .Static("ShowAllFAQSections", &A::ShowAllFAQSections)
        .Static("ShowFAQSection", &A::ShowFAQSection)
        .Static("ShowSingleFAQ", &A::ShowSingleFAQ)
        .Static("SetLogPath", &A::SetLogPath)
        .Static("OpenUnreadMessage", &A::OpenUnreadMessage)
        .Static("UpdateLanguage", &A::UpdateLanguage)
        .Static("AddCustomerResultObserver", &A::AddCustomerResultObserver)
        .Static("RemoveCustomerResultObserver", &A::RemoveCustomerResultObserver)
        // QOVAPush
        .Static("RegisterPush", &A::RegisterPush)
        .Static("UnregisterPush", &A::UnregisterPush)
        .Static("SetTag", &A::SetTag)
        .Static("DeleteTag", &A::DeleteTag)
        .Static("AddLocalNotification", &A::AddLocalNotification)
        .Static("ClearLocalNotifications", &A::ClearLocalNotifications)
        .Static("AddPushBaseResultObserver", &A::AddPushBaseResultObserver)
        .Static("RemovePushBaseResultObserver", &A::RemovePushBaseResultObserver)
        .Static("AddPushResultObserver", &A::AddPushResultObserver)
        .Static("RemovePushResultObserver", &A::RemovePushResultObserver)
        // QOVAFriend
        .Static("SendMessage", &A::SendMessage)
        .Static("Share", &A::Share)
        .Static("QueryFriends", &A::QueryFriends)
        .Static("AddFriendBaseResultObserver", &A::AddFriendBaseResultObserver)
        .Static("RemoveFriendBaseResultObserver", &A::RemoveFriendBaseResultObserver)
        .Static("AddFriendResultObserver", &A::AddFriendResultObserver)
        .Static("RemoveFriendResultObserver", &A::RemoveFriendResultObserver)
        // QOVAGroup
        .Static("ShowGroupAgreementWindow", &A::ShowGroupAgreementWindow)
        .Static("ShowGroupChatRoom", &A::ShowGroupChatRoom)
        .Static("AddGroupBaseResultObserver", &A::AddGroupBaseResultObserver)
        .Static("RemoveGroupBaseResultObserver", &A::RemoveGroupBaseResultObserver)
        // QOVANotice
        .Static("RequestNoticeData", &A::RequestNoticeData)
        .Static("AddNoticeResultObserver", &A::AddNoticeResultObserver)
        .Static("RemoveNoticeResultObserver", &A::RemoveNoticeResultObserver)
        // QOVAPermission
        .Static("RequestPermission", &A::RequestPermission)
        .Static("CheckPermissionStatus", &A::CheckPermissionStatus)
        .Static("GotoSystemSetting", &A::GotoSystemSetting)
        .Static("RequestTracking", &A::RequestTracking)
        .Static("CheckTracking", &A::CheckTracking)
        .Static("AddPermissionResultObserver", &A::AddPermissionResultObserver)
        .Static("RemovePermissionResultObserver", &A::RemovePermissionResultObserver)
        // QOVADir
        .Static("QueryDirTree", &A::QueryDirTree)
        .Static("QueryDirNode", &A::QueryDirNode)
        .Static("AddDirTreeResultObserver", &A::AddDirTreeResultObserver)
        .Static("RemoveDirTreeResultObserver", &A::RemoveDirTreeResultObserver)
        // QOVADeepLink
        .Static("Fetch", &A::Fetch)
        .Static("SetDeepLinkObserver", &A::SetDeepLinkObserver)
        .Static("RemoveDeepLinkObserver", &A::RemoveDeepLinkObserver)
        // QOVALBS
        .Static("RequestIPInfo", &A::RequestIPInfo)
        .Static("AddLBSIPInfoResultObserver", &A::AddLBSIPInfoResultObserver)
        .Static("RemoveLBSIPInfoResultObserver", &A::RemoveLBSIPInfoResultObserver)
        // QOVAWebView
        .Static("OpenUrl", &A::OpenUrl)
        .Static("OpenUrlInsideGame", &A::OpenUrlInsideGame)
        .Static("GetEncryptUrl", &A::GetEncryptUrl)
        .Static("CallJS", &A::CallJS)
        .Static("AddWebViewResultObserver", &A::AddWebViewResultObserver)
        .Static("RemoveWebViewResultObserver", &A::RemoveWebViewResultObserver);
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
