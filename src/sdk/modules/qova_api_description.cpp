// What scripts see of the facade, module by module. `nalvora-reference QOVAAPI` prints it with the arguments.
#include "src/sdk/modules/qova_api.h"

namespace QOVA {

namespace {

using A = QOVAAPI;
using Facade = tessel::Description<QOVAAPI>;
using tessel::Defaults;

// Like the other Add… functions here, it appends to a description that the caller owns, and it has
// to take exactly a Facade&, because DescribeQovaApi runs them all from one list.
void AddStartUp(Facade& facade)
{
    // StaticData receives the variable's address, so scripts and C++ work with the same flag. The
    // string in each entry is the name that scripts write: changing it breaks them with no compile
    // error, while renaming the C++ function alone stops the build here. GetConfig has no entry,
    // since a template has no single address to register.
    facade.StaticData("IsDebug", &A::IsDebug)
        .Static("InitSDK", &A::InitSDK)
        .Static("UpdateSDK", &A::UpdateSDK)
        .Static("ShutdownSDK", &A::ShutdownSDK)
        .Static("SetSDKDefaultUserStorage", &A::SetSDKDefaultUserStorage)
        .Static("SetSDKDefaultSharedStorage", &A::SetSDKDefaultSharedStorage)
        .Static("UpdateConfigs", &A::UpdateConfigs, Defaults(""));
}

// The first sixteen entries, up to ModifyDataProtectionAcceptance, are functions that QOVAAPI
// declares itself. From AutoLogin on they are inherited, so their parameters and defaults have to
// be looked up in the base class.
void AddAuth(Facade& facade)
{
    // A function pointer carries no default arguments, so Defaults states them again. They belong
    // to the last parameters: LoginWithVerifyCode has seven, and Defaults("", 0) covers
    // permissionList and onlyLoginType, which leaves five that a script must pass. Keep the count,
    // order and values equal to the header. A nullptr stands where the header has {} for a
    // JsonText. In entries that take an Account, a nil in its place does not fit, because
    // Pass<Account> refuses it.
    facade.Static("LoginWithPassword", &A::LoginWithPassword, Defaults(""))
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
        .Static("RemoveIDTokenResultObserver", &A::RemoveIDTokenResultObserver);
}

// Mixes functions that the facade declares, such as ConvertShortUrl and StartUdpSocket, with
// inherited ones. For a name that exists in both places, &A:: finds the facade's version, because
// it hides the one in the base.
void AddTools(Facade& facade)
{
    // The defaults live twice. A script that calls StartUdpSocket with an id alone gets the 3
    // written here, while a C++ caller gets the 3 in the header. If only one is edited, the two
    // kinds of caller part ways and nothing reports it; the same holds for the "A" of
    // ConvertShortUrl. The answers are spread over seven pairs of observers, so a script has to
    // pick the pair that belongs to its operation.
    facade.Static("ConvertShortUrl", &A::ConvertShortUrl, Defaults("A"))
        .Static("StartUdpSocket", &A::StartUdpSocket, Defaults(3, nullptr))
        .Static("SetRewardExtraJson", &A::SetRewardExtraJson, Defaults(nullptr))
        .Static("GetRewardExtraJson", &A::GetRewardExtraJson)
        .Static("AddAccelerateTestLogObserver", &A::AddAccelerateTestLogObserver)
        .Static("RemoveAccelerateTestLogObserver", &A::RemoveAccelerateTestLogObserver)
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
        .Static("RemoveAccelerateNetworkResultObserver", &A::RemoveAccelerateNetworkResultObserver);
}

// QOVAAPI declares none of these itself; all are inherited. When a signature changes in the base,
// the entry follows by itself, but its Defaults do not and must be compared by hand.
void AddAnalytics(Facade& facade)
{
    // ReportCustomEventStep, ReportLoginStep and ReportPayStep share Defaults(0, nullptr), so
    // their last two arguments may be left out. For ReportFunnel and ReportFunnelCustomEvent it is
    // only the last one. SetCrashCallback is a single setter with no Remove beside it, unlike the
    // two pairs of observers at the end. The order of the entries says nothing about the order in
    // which a script should call them.
    facade.Static("InitAnalytics", &A::InitAnalytics)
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
        .Static("RemoveDeviceLevelResultObserver", &A::RemoveDeviceLevelResultObserver);
}

// These are the facade's forwarding functions, as QOVACompliance is not a base and &A:: could not
// reach its members. ComplianceSetUserProfile, ComplianceQueryUserStatus and
// ComplianceCommitBirthday have no entry, so they are for C++ callers only.
void AddCompliance(Facade& facade)
{
    // No entry has Defaults, because the header gives these functions none, so a script passes
    // every argument. The overloads of Init and SetUserInfo appear under two names each, since a
    // script picks a function by its name. QueryIsEEA and QueryUserInfoWithOpenId belong to this
    // group although they lack the prefix.
    facade.Static("ComplianceSetAdulthood", &A::ComplianceSetAdulthood)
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
        .Static("AddComplianceResultObserver", &A::AddComplianceResultObserver)
        .Static("RemoveComplianceResultObserver", &A::RemoveComplianceResultObserver);
}

// ExtendInvoke and its observers forward to QOVAExtend, which is not a base either.
// SetKervisAppVersion is declared by the facade itself.
void AddExtend(Facade& facade)
{
    // ExtendInvoke takes three texts in the order channel, method name, parameters. A script that
    // swaps two of them gets no complaint about types.
    facade.Static("SetKervisAppVersion", &A::SetKervisAppVersion)
        .Static("ExtendInvoke", &A::ExtendInvoke)
        .Static("AddExtendResultObserver", &A::AddExtendResultObserver)
        .Static("RemoveExtendResultObserver", &A::RemoveExtendResultObserver);
}

// All entries are inherited. UpdateUserInfo stands here with customer service, while the similar
// QueryUserInfo is in AddAuth and ComplianceQueryUserInfo in AddCompliance.
void AddCustomer(Facade& facade)
{
    facade.Static("InitCustomer", &A::InitCustomer)
        .Static("UpdateUserInfo", &A::UpdateUserInfo)
        .Static("ShowAllFAQSections", &A::ShowAllFAQSections)
        .Static("ShowFAQSection", &A::ShowFAQSection)
        .Static("ShowSingleFAQ", &A::ShowSingleFAQ)
        .Static("SetLogPath", &A::SetLogPath)
        .Static("OpenUnreadMessage", &A::OpenUnreadMessage)
        .Static("UpdateLanguage", &A::UpdateLanguage)
        .Static("AddCustomerResultObserver", &A::AddCustomerResultObserver)
        .Static("RemoveCustomerResultObserver", &A::RemoveCustomerResultObserver);
}

// SetTag and DeleteTag are general names that push now holds for the whole facade. Should another
// base declare a SetTag too, &A::SetTag would be ambiguous and the build would stop here; a
// forwarding function in QOVAAPI under a clear name solves that, as for the compliance functions.
void AddPush(Facade& facade)
{
    // Two pairs of observers, one with Base in its name and one without. They are separate
    // functions, so a script that registers with one has to remove its callback with the Remove of
    // the same pair.
    facade.Static("RegisterPush", &A::RegisterPush)
        .Static("UnregisterPush", &A::UnregisterPush)
        .Static("SetTag", &A::SetTag)
        .Static("DeleteTag", &A::DeleteTag)
        .Static("AddLocalNotification", &A::AddLocalNotification)
        .Static("ClearLocalNotifications", &A::ClearLocalNotifications)
        .Static("AddPushBaseResultObserver", &A::AddPushBaseResultObserver)
        .Static("RemovePushBaseResultObserver", &A::RemovePushBaseResultObserver)
        .Static("AddPushResultObserver", &A::AddPushResultObserver)
        .Static("RemovePushResultObserver", &A::RemovePushResultObserver);
}

// Registers the entries about friends; it does not add a friend to anything. The Add… functions of
// this file are local to it, and scripts never see their names.
void AddFriend(Facade& facade)
{
    facade.Static("SendMessage", &A::SendMessage)
        .Static("Share", &A::Share)
        .Static("QueryFriends", &A::QueryFriends)
        .Static("AddFriendBaseResultObserver", &A::AddFriendBaseResultObserver)
        .Static("RemoveFriendBaseResultObserver", &A::RemoveFriendBaseResultObserver)
        .Static("AddFriendResultObserver", &A::AddFriendResultObserver)
        .Static("RemoveFriendResultObserver", &A::RemoveFriendResultObserver);
}

// Friends and groups come from two base classes, QOVAFriend and QOVAGroup, and so have a function
// each here. Groups offer only the Base pair of observers.
void AddGroup(Facade& facade)
{
    facade.Static("ShowGroupAgreementWindow", &A::ShowGroupAgreementWindow)
        .Static("ShowGroupChatRoom", &A::ShowGroupChatRoom)
        .Static("AddGroupBaseResultObserver", &A::AddGroupBaseResultObserver)
        .Static("RemoveGroupBaseResultObserver", &A::RemoveGroupBaseResultObserver);
}

// The smallest complete pattern of an operation with its answer: a script first registers through
// AddNoticeResultObserver, then calls RequestNoticeData. In the other order the answer could
// arrive before anyone listens.
void AddNotice(Facade& facade)
{
    facade.Static("RequestNoticeData", &A::RequestNoticeData)
        .Static("AddNoticeResultObserver", &A::AddNoticeResultObserver)
        .Static("RemoveNoticeResultObserver", &A::RemoveNoticeResultObserver);
}

// RequestTracking and CheckTracking are entries of their own beside the general permission calls.
// RequestTrackingAuthorization in AddAnalytics is a different function; the names must stay
// distinct, as both end up in the same class.
void AddPermission(Facade& facade)
{
    facade.Static("RequestPermission", &A::RequestPermission)
        .Static("CheckPermissionStatus", &A::CheckPermissionStatus)
        .Static("GotoSystemSetting", &A::GotoSystemSetting)
        .Static("RequestTracking", &A::RequestTracking)
        .Static("CheckTracking", &A::CheckTracking)
        .Static("AddPermissionResultObserver", &A::AddPermissionResultObserver)
        .Static("RemovePermissionResultObserver", &A::RemovePermissionResultObserver);
}

// One pair of observers stands beside both queries, so there is no separate pair for single nodes.
void AddDir(Facade& facade)
{
    facade.Static("QueryDirTree", &A::QueryDirTree)
        .Static("QueryDirNode", &A::QueryDirNode)
        .Static("AddDirTreeResultObserver", &A::AddDirTreeResultObserver)
        .Static("RemoveDirTreeResultObserver", &A::RemoveDirTreeResultObserver);
}

// The observer is put in place with Set… here, not Add… as in the other groups. OpenDeepLink is
// not in this group but in AddTools.
void AddDeepLink(Facade& facade)
{
    // Fetch carries no hint of its module, yet scripts reach it directly under QOVAAPI like all
    // the rest, so no other base may bring a Fetch of its own.
    facade.Static("Fetch", &A::Fetch)
        .Static("SetDeepLinkObserver", &A::SetDeepLinkObserver)
        .Static("RemoveDeepLinkObserver", &A::RemoveDeepLinkObserver);
}

// A single request with its pair of observers. The address lookups by host name, GetIpByHost and
// QueryIpByHost, are in AddTools with the DNS observers.
void AddLBS(Facade& facade)
{
    facade.Static("RequestIPInfo", &A::RequestIPInfo)
        .Static("AddLBSIPInfoResultObserver", &A::AddLBSIPInfoResultObserver)
        .Static("RemoveLBSIPInfoResultObserver", &A::RemoveLBSIPInfoResultObserver);
}

// Every entry is inherited, and none has Defaults: an argument that C++ callers may leave out in
// the base has to be given by scripts.
void AddWebView(Facade& facade)
{
    facade.Static("OpenUrl", &A::OpenUrl)
        .Static("OpenUrlInsideGame", &A::OpenUrlInsideGame)
        .Static("GetEncryptUrl", &A::GetEncryptUrl)
        .Static("CallJS", &A::CallJS)
        .Static("AddWebViewResultObserver", &A::AddWebViewResultObserver)
        .Static("RemoveWebViewResultObserver", &A::RemoveWebViewResultObserver);
}

} // namespace

// Builds one description for the facade and lets the sixteen functions above fill it in turn, then
// describes the helper class separately. To offer a new operation to scripts, add an entry to its
// group; a whole new module needs a function of its own and a place in the list below.
void DescribeQovaApi()
{
    // The dotted text is the path under which scripts find the class. The object is passed on by
    // reference, so all groups add to this one description and not to copies.
    Facade facade = tessel::Describe<QOVAAPI>("QOVA.QOVAAPI");
    // The braces become a list of pointers of type void (*)(Facade&), and auto deduces it only if
    // all functions share that signature. A function that is written above but forgotten here
    // still compiles, and its names stay unknown to scripts.
    for (auto add : {AddStartUp, AddAuth, AddTools, AddAnalytics, AddCompliance, AddExtend, AddCustomer, AddPush,
                     AddFriend, AddGroup, AddNotice, AddPermission, AddDir, AddDeepLink, AddLBS, AddWebView})
        add(facade);
    // A second class for scripts, so its names cannot clash with those of the facade.
    // GetBirthdayString fails in two ways that a caller has to tell apart: month 13 gives an empty
    // text, while 30 February throws.
    tessel::Describe<QOVAAPIUtils>("QOVA.QOVAAPIUtils")
        .Static("GetAccountType", &QOVAAPIUtils::GetAccountType)
        .Static("GetBirthdayString", &QOVAAPIUtils::GetBirthdayString)
        .Static("AddFireWallRuleWindows", &QOVAAPIUtils::AddFireWallRuleWindows);
}

} // namespace QOVA
