/*
 * Calls each API operation on a scripted adapter library and compares the trace line the library
 * leaves, then feeds answers back and checks who hears them. The way down is a call, its trace and
 * the text TakeTrace hands over; the way up is OnQOVAResult or a platform message, mostly a queue
 * emptied by Frame, and then the observers. Script sets what the library answers and has to run
 * before the call that relies on it. TakeTrace empties the trace, so a test takes it at the point
 * where it wants to start afresh, while m_Log grows until it is cleared. Later tests cover
 * threads, changing observer lists, session sampling, restart and shutdown.
 */
#include "src/sdk/sdk_test_base.h"

#include "engine/data/json.h"
#include "engine/device/facts.h"
#include "tests/fixtures/deadline.h"

#include <thread>

using namespace QOVA;
using A = QOVAAPI;

namespace {

// One row of the table below. The trace is compared as a prefix, so it may stop early. The call is
// a plain function pointer, so its lambda can capture nothing and has to build its arguments
// itself.
struct Operation {
    const char* m_Trace; // entry and arguments as they arrive
    void (*m_Call)();
};

// Builds a fresh profile on each call, so no test sees changes made by another. Fields left unset
// here show up in kProfile with their defaults.
std::shared_ptr<AccountProfile> Profile()
{
    auto profile = std::make_shared<AccountProfile>();
    profile->UserName = "Ann";
    // This text must lose to the three numbers below: 2001, 2 and 3 go out as "2001-02-03", with
    // zeros filled in, as kProfile expects.
    profile->Birthday = "never kept";
    profile->BirthdayYear = 2001, profile->BirthdayMonth = 2, profile->BirthdayDay = 3;
    return profile;
}
// The whole text Profile() must turn into, with its keys in alphabetical order. Unset fields are
// still written, as -1, 0 or an empty string depending on the field.
constexpr const char* kProfile =
    R"({"account_type":-1,"birthday":"2001-02-03","email":"","is_receive_email":0,"nick_name":"","phone":"","phone_area_code":"","user_name":"Ann","username_pass_verify":-1})";

// Builds a request record from JSON, so T needs a constructor that takes a string. Table rows use
// it to set just the fields they care about; the expected traces show which unset fields are still
// written, such as "vibrate":0.
template <class T>
std::shared_ptr<T> With(const char* json)
{
    return std::make_shared<T>(std::string(json));
}

// Passwords, tokens and verify codes stand in no trace; these it tells apart.
constexpr const char* kSecrets =
    R"({ "secrets": { "hidden": "<password>", "old": "<old>", "777": "<code>", "888": "<newcode>" } })";

// Each row pairs the expected start of a trace line with the call that must cause it. Defaults the
// API fills in are part of the expectation, such as the "A" in convert_short_url_adapter. The rows
// for register_adapter and modify_profile_adapter stop before the profile, which is compared in
// full after the loop. In report_binary_adapter, 6100 is the hex form of the first two bytes of
// "a\0b", 61 for the letter and 00 for the zero byte, so data must not end at a zero.
const Operation kOperations[] = {
    // Tools
    {R"(is_app_installed_adapter("c", {}))", [] { A::IsAppInstalled("c"); }},
    {R"(open_deep_link_adapter("l"))", [] { A::OpenDeepLink("l"); }},
    {R"(convert_short_url_adapter("u", "A"))", [] { A::ConvertShortUrl("u"); }},
    {R"(get_ip_by_host_adapter("h"))", [] { A::GetIpByHost("h"); }},
    {R"(query_ip_by_host_adapter("h"))", [] { A::QueryIpByHost("h"); }},
    {R"(remove_host_cache_adapter("h"))", [] { A::RemoveHostCache("h"); }},
    {R"(set_dns_region_adapter("r"))", [] { A::SetDNSRegion("r"); }},
    {R"(get_current_sdk_version_adapter())", [] { A::GetSDKVersion(); }},
    {R"(get_store_channel_adapter())", [] { A::GetStoreChannel(); }},
    {R"(load_cutout_data_adapter())", [] { A::LoadCutoutData(); }},
    {R"(start_detect_network_adapter("i"))", [] { EXPECT_TRUE(A::StartDetectNetwork("i")); }},
    {R"(start_udp_socket_adapter("i", 3, {}))", [] { EXPECT_TRUE(A::StartUdpSocket("i")); }},
    {R"(show_rating_alert_adapter())", [] { A::ShowRatingAlert(); }},
    {R"(query_bind_reward_status_adapter("e"))", [] { A::QueryBindRewardStatus("e"); }},
    {R"(query_reward_list_status_adapter("1,2", {}))", [] { A::QueryBindRewardListStatus("1,2"); }},
    {R"(send_bind_reward_adapter("e", {}))", [] { A::SendBindReward("e"); }},
    {R"(SetRewardExtraJson({}))", [] { A::SetRewardExtraJson(); }},
    {R"(GetRewardExtraJson())", [] { A::GetRewardExtraJson(); }},
    {R"(get_config_adapter("k", "QOVA"))", [] { EXPECT_EQ(A::GetConfig<int32_t>("k", 4), 4); }},
    {R"(update_configs_adapter({"a":"1","b":"2"}, "QOVA"))",
     [] {
         // Two pairs, so that the comma and the order of keys are seen in the trace as well as a
         // single value.
         A::UpdateConfigs({{"a", "1"}, {"b", "2"}});
     }},
    // Account
    {R"(auto_login_adapter())", [] { A::AutoLogin(); }},
    {R"(login_adapter("Guest", "", {}))", [] { A::Login("Guest"); }},
    {R"(login_adapter("VRDPassport", "", {"account":"a@b","accountType":1,"password":"<password>","phoneAreaCode":"86","type":"login"}))",
     [] { A::LoginWithPassword("VRDPassport", "a@b", "hidden", "86"); }},
    {R"(login_adapter("VRDPassport", "", {"account":"123","accountType":2,"onlyLoginType":0,"password":"","phoneAreaCode":"86","type":"loginWithCode","verifyCode":"<code>"}))",
     [] { A::LoginWithVerifyCode("VRDPassport", "123", "", "777", "86"); }},
    {R"(logout_adapter("", 0))", [] { A::Logout(); }},
    {R"(get_auth_result_adapter())", [] { EXPECT_EQ(A::GetAuthResult(), nullptr); }},
    {R"(bind_adapter("c", "p", {}))", [] { A::Bind("c", "p"); }},
    {R"(unbind_adapter(7, "", {}))", [] { A::Unbind(7); }},
    {R"(query_can_bind_adapter(1, 2, 3, "123", "86", {}))", [] { A::QueryCanBind(1, 3, "123", "86"); }},
    {R"(set_account_info_adapter("c", 1, "en", 2, {}))", [] { A::SetAccountInfo("c", 1, "en", 2); }},
    {R"(reset_guest_adapter())", [] { A::ResetGuest(); }},
    {R"(query_user_info_adapter())", [] { A::QueryUserInfo(); }},
    {R"(query_bind_info_adapter())", [] { A::QueryBindInfo(); }},
    {R"(login_with_confirm_code_adapter(5, "", ""))", [] { A::LoginWithConfirmCode(5); }},
    {R"(login_with_confirm_code_adapter(5, <code>, {}))", [] { A::RequestLoginWithConfirmCode(5, "777", "{}"); }},
    {R"(request_login_with_confirm_code_adapter("c", <code>, {}))",
     [] { A::RequestLoginWithConfirmCodeForMail("c", "777", "{}"); }},
    {R"(request_bind_data_for_account_adapter("u", <password>, {}))",
     [] { A::RequestBindDataForAccount("u", "hidden", "{}"); }},
    {R"(login_using_plugin_cache_adapter())", [] { A::LoginUsingPluginCache(); }},
    {R"(bind_using_plugin_cache_adapter())", [] { A::BindUsingPluginCache(); }},
    {R"(auto_login_for_ov_adapter())", [] { A::AutoLoginForOV(); }},
    {R"(login_for_ov_adapter("c", "", {}))", [] { A::LoginForOV("c"); }},
    {R"(launch_account_ui_adapter(3, {}))", [] { A::LaunchAccountUI(3, "{}"); }},
    {R"(switch_user_adapter(1))", [] { A::SwitchUser(true); }},
    {R"(register_adapter("a@b", <password>, 1, <code>, "86", )",
     [] { A::Register("a@b", "hidden", "777", "86", Profile()); }},
    {R"(request_verify_code_adapter("123", 1, 2, "86", {}))",
     [] { A::RequestVerifyCode("123", VerifyCodeType::ResetPassword, "86"); }},
    {R"(query_verify_code_status_adapter("a@b", 1, <code>, 2, "86", {}))",
     [] { A::QueryVerifyCodeStatus("a@b", "777", VerifyCodeType::Login, "86"); }},
    {R"(reset_password_adapter(1, "a@b", <password>, "", 1, <code>, "86", {}))",
     [] { A::ResetPasswordWithVerifyCode("a@b", "777", "86", "hidden"); }},
    {R"(reset_password_adapter(2, "a@b", <password>, <old>, 1, "", "86", {}))",
     [] { A::ResetPasswordWithOldPassword("a@b", "old", "86", "hidden"); }},
    {R"(modify_account_adapter(1, "1", "", 2, <code>, "n@b", <newcode>, 1, "86", "87", {}))",
     [] { A::ModifyAccountWithVerifyCode("1", "777", "86", "n@b", "888", "87"); }},
    {R"(modify_account_adapter(2, "1", <password>, 2, "", "n@b", <newcode>, 1, "86", "87", {}))",
     [] { A::ModifyAccountWithPassword("1", "86", "hidden", "n@b", "888", "87"); }},
    {R"(modify_account_adapter(3, "", "", 0, "", "n@b", <newcode>, 1, "86", "87", {}))",
     [] { A::ModifyAccountWithLoginState("86", "n@b", "888", "87"); }},
    {R"(query_register_status_adapter("a@b", 1, "86", {}))", [] { A::QueryRegisterStatus("a@b", "86"); }},
    {R"(query_is_receive_email_adapter("a@b", 1, "86", {}))", [] { A::QueryIsReceiveEmail("a@b", "86"); }},
    {R"(change_is_receive_email_adapter(1))", [] { A::ChangeIsReceiveEmail(1); }},
    {R"(query_user_name_status_adapter("n"))", [] { A::QueryUserNameStatus("n"); }},
    {R"(modify_profile_adapter()", [] { A::ModifyProfile(Profile()); }},
    {R"(query_account_profile_adapter())", [] { A::QueryAccountProfile(); }},
    {R"(query_account_registraion_Info())", [] { A::QueryAccountRegistrationInfo(); }},
    {R"(request_account_token_info_adapter({}))", [] { A::RequestAccountInfo("{}"); }},
    {R"(request_get_recent_login_days_adapter("7", {}))", [] { A::RequestGetRecentLoginDays("7", "{}"); }},
    {R"(query_login_record_adapter())", [] { A::QueryLoginRecord(); }},
    {R"(query_data_protection_acceptance_adapter())", [] { A::QueryDataProtectionAcceptance(); }},
    {R"(modify_data_protection_acceptance_adapter("0.1", "0.1"))", [] { A::ModifyDataProtectionAcceptance(); }},
    {R"(query_legal_documents_accepted_version_adapter())", [] { A::QueryLegalDocumentsAcceptedVersion(); }},
    {R"(modify_legal_documents_accepted_version_adapter("2"))", [] { A::ModifyLegalDocumentsAcceptedVersion("2"); }},
    {R"(query_need_upgrade_and_provision_info_adapter())", [] { A::QueryNeedUpgradeAndProvisionInfo(); }},
    {R"(set_provision_adapter("1", "2", "3", "4", "5", 6))", [] { A::SetProvision("1", "2", "3", "4", "5", 6); }},
    {R"(upgrade_sacc_to_ov_adapter())", [] { A::UpgradeSaccToOV(); }},
    {R"(get_ov_uid_and_token_for_adult_cert_adapter())", [] { A::GetOVUidAndTokenForAdultCert(); }},
    {R"(generate_transfer_code_adapter(<password>))", [] { A::GenerateTransferCode("hidden"); }},
    {R"(query_transfer_code_adapter())", [] { A::QueryTransferCode(); }},
    {R"(transfer_account_adapter(<code>, <password>))", [] { A::TransferAccount("777", "hidden"); }},
    {R"(cancel_account_deletion_adapter())", [] { A::CancelAccountDeletion(); }},
    {R"(cancel_ov_account_deletion_adapter())", [] { A::CancelOVAccountDeletion(); }},
    {R"(query_id_token_adapter())", [] { A::QueryIDToken(); }},
    {R"(get_id_token_result_adapter())", [] { EXPECT_EQ(A::GetIDTokenResult()->RetCode, 0); }},
    // Analytics
    {R"(init_adapter())", [] { A::InitAnalytics(); }},
    {R"(report_event_adapter("e", {"RetCode":"7","k":"v"}, "", {}))",
     [] {
         // The pairs are given with "k" first but are expected with "RetCode" first, because keys
         // are sorted by byte and capitals come before small letters.
         A::ReportEvent("e", {{"k", "v"}, {"RetCode", "7"}});
     }},
    {R"(report_revenue_adapter("e", {}, "EUR", "1.5", "c", {}))", [] { A::ReportRevenue("e", {}, "EUR", "1.5", "c"); }},
    {R"(report_binary_adapter("e", 6100, 2, ""))", [] { A::ReportBinary("e", std::string("a\0b", 3), 2); }},
    {R"(flush_qova_events_adapter())", [] { A::FlushQOVAEvents(); }},
    {R"(restart_analytics_adapter())", [] { A::RestartAnalytics(); }},
    {R"(stop_analytics_adapter())", [] { A::StopAnalytics(); }},
    {R"(get_instance_id_adapter("c"))", [] { A::GetInstanceID("c"); }},
    {R"(start_trace_route_adapter("i"))", [] { A::StartTraceRoute("i"); }},
    {R"(stop_trace_route_adapter())", [] { A::StopTraceRoute(); }},
    {R"(log_crash_info_adapter(3, "t", "l"))", [] { A::LogCrashInfo(QOVACrashLevel::LogLevelInfo, "t", "l"); }},
    {R"(set_crash_user_value_adapter("k", "v"))", [] { A::SetCrashUserValue("k", "v"); }},
    {R"(set_crash_user_id_adapter("u"))", [] { A::SetCrashUserId("u"); }},
    {R"(tessel_crash_callback_adapter())", [] { A::SetCrashCallback(); }},
    {R"(report_exception_adapter(6, "n", "m", "s", {"a":"b"}))",
     [] {
         // The extra values travel as a JSON object behind the four plain arguments; the trace
         // shows it unquoted, unlike the strings before it.
         A::ReportException(6, "n", "m", "s", {{"a", "b"}});
     }},
    {R"(set_session_extra_param({}))", [] { A::SetSessionExtraParam("{}"); }},
    {R"(mark_session_closed())", [] { A::MarkSessionClosed(); }},
    {R"(post_network_latency_in_session(12))", [] { A::PostNetworkLatencyInSession(12); }},
    {R"(report_custom_event_step("e", 1, "s", 1, 0, {}))", [] { A::ReportCustomEventStep("e", 1, "s", true); }},
    {R"(report_login_step(1, "s", 0, 5, {}))", [] { A::ReportLoginStep(1, "s", false, 5); }},
    {R"(report_pay_step(1, "s", 1, 0, {}))", [] { A::ReportPayStep(1, "s", true); }},
    {R"(report_funnel(21, 0))", [] { A::ReportFunnel(FQOVAFunnelStep::kPayAuthentication); }},
    {R"(report_funnel_custom_event("a", "b", 0))", [] { A::ReportFunnelCustomEvent("a", "b"); }},
    {R"(get_device_level())", [] { A::GetDeviceLevel(); }},
    {R"(test_judge_custom_device_level({}))", [] { A::TestJudgeCustomDeviceLevel(); }},
    {R"(query_device_level())", [] { A::QueryDeviceLevel(); }},
    {R"(set_device_level(2))", [] { A::SetDeviceLevel(2); }},
    {R"(get_device_info_adapter({}))", [] { A::GetDeviceInfo("{}"); }},
    {R"(is_device_info_collect_enable("f"))", [] { A::IsDeviceInfoCollectEnable("f"); }},
    {R"(set_collection_stop())", [] { A::CollectionStop(); }},
    {R"(set_collection_resume())", [] { A::CollectionResume(); }},
    {R"(zax_init("g", "s", 1, 0))", [] { A::ZAXInit("g", "s", true, false); }},
    {R"(zax_start())", [] { A::ZAXStart(); }},
    {R"(zax_refresh())", [] { A::ZAXRefresh(); }},
    {R"(zax_switch_guid("g"))", [] { A::ZAXSwitchGuid("g"); }},
    {R"(zax_get_expinfo_by_layercode("l", 1))", [] { A::ZAXGetExpInfoByLayerCode("l", true); }},
    {R"(zax_get_expinfo_by_name("n", 0))", [] { A::ZAXGetExpInfoByName("n", false); }},
    // Compliance
    {R"(set_user_profile_adapter("g", "o", <password>, 4, "r"))",
     [] { A::ComplianceSetUserProfile("g", "o", "hidden", 4, "r"); }},
    {R"(query_user_status_adapter())", [] { A::ComplianceQueryUserStatus(); }},
    {R"(set_adulthood_adapter(-2))", [] { A::ComplianceSetAdulthood(ComplianceAgeStatus::BelowGrade); }},
    {R"(set_eu_agree_status_adapter(1))", [] { A::ComplianceSetEUAgreeStatus(ComplianceAgreeStatus::Agree); }},
    {R"(send_email_adapter("e", "n"))", [] { A::ComplianceSendEmail("e", "n"); }},
    {R"(commit_birthday_adapter("b"))", [] { A::ComplianceCommitBirthday("b"); }},
    {R"(set_parent_certificate_status_adapter(-1))",
     [] { A::ComplianceSetParentCertificateStatus(ComplianceParentCertificateStatus::Deny); }},
    {R"(query_is_eea("r"))", [] { A::QueryIsEEA("r"); }},
    {R"(verify_credit_card_adapter())", [] { A::ComplianceVerifyCreditCard(); }},
    {R"(compliance_init_adapter())", [] { A::ComplianceInit(); }},
    {R"(compliance_init_with_params_adapter("g", "o", <password>, 4))",
     [] { A::ComplianceInitWithParams("g", "o", "hidden", 4); }},
    {R"(compliance_set_user_info_with_age_adapter("r", 1))",
     [] { A::ComplianceSetUserInfoWithAgeStatus("r", ComplianceAgeStatus::Adult); }},
    {R"(compliance_set_user_info_with_birthday_adapter("r", "b"))",
     [] { A::ComplianceSetUserInfoWithBirthday("r", "b"); }},
    {R"(compliance_query_user_info_adapter())", [] { A::ComplianceQueryUserInfo(); }},
    {R"(compliance_query_strategy_adapter("r"))", [] { A::ComplianceQueryStrategy("r"); }},
    {R"(verify_real_name_adapter())", [] { A::ComplianceVerifyRealName(); }},
    {R"(query_user_info_with_openid_adapter("o", 1, 4))", [] { A::QueryUserInfoWithOpenId("o", true, 4); }},
    // Customer service, push, friends, groups, notices
    {R"(init_customer_adapter({"lang_type":"en","open_id":"o"}))",
     [] { A::InitCustomer(With<QOVACustomerUserProfile>(R"({"open_id":"o","lang_type":"en"})")); }},
    {R"(update_user_info_adapter({"role_id":"r"}))",
     [] { A::UpdateUserInfo(With<QOVACustomerUserProfile>(R"({"role_id":"r"})")); }},
    {R"(show_all_faq_sections_adapter())", [] { A::ShowAllFAQSections(); }},
    {R"(show_faq_section_adapter("s"))", [] { A::ShowFAQSection("s"); }},
    {R"(show_single_faq_adapter("f"))", [] { A::ShowSingleFAQ("f"); }},
    {R"(set_log_path_adapter("p"))", [] { A::SetLogPath("p"); }},
    {R"(open_unread_message_adapter("u", <password>))", [] { A::OpenUnreadMessage("u", "hidden"); }},
    {R"(update_language_adapter("en"))", [] { A::UpdateLanguage("en"); }},
    {R"(register_push_adapter("c", "a"))", [] { A::RegisterPush("c", "a"); }},
    {R"(unregister_push_adapter("c"))", [] { A::UnregisterPush("c"); }},
    {R"(set_tag_adapter("c", "t"))", [] { A::SetTag("c", "t"); }},
    {R"(delete_tag_adapter("c", "t"))", [] { A::DeleteTag("c", "t"); }},
    {R"(add_local_notification_adapter("c", {"actionType":0,"fireTime":9,"lights":0,"notificationID":0,"soundEnabled":0,"title":"t","vibrate":0}))",
     [] { A::AddLocalNotification("c", With<QOVALocalNotification>(R"({"title":"t","fireTime":9})")); }},
    {R"(clear_local_notifications_adapter("c"))", [] { A::ClearLocalNotifications("c"); }},
    {R"(send_message_adapter({"type":1,"user":"u"}, "c"))",
     [] { A::SendMessage(With<QOVAFriendReqInfo>(R"({"type":1,"user":"u"})"), "c"); }},
    {R"(share_adapter({"type":0}, "c"))", [] { A::Share(std::make_shared<QOVAFriendReqInfo>(), "c"); }},
    {R"(query_friends_adapter(2, 50, 1, "c", {}))", [] { A::QueryFriends(2, 50, true, "c", "{}"); }},
    {R"(show_group_agreement_window_adapter("c"))", [] { A::ShowGroupAgreementWindow("c"); }},
    {R"(show_group_chat_room_adapter({"guildId":"g"}, "c"))",
     [] { A::ShowGroupChatRoom(With<QOVAGroupReqInfo>(R"({"guildId":"g"})"), "c"); }},
    {R"(load_notice_data_adapter("r", "en", {}))", [] { A::RequestNoticeData("r", "en", "{}"); }},
    // Small services and the web view
    {R"(request_permission_adapter("[126,101]"))",
     [] {
         // The list arrives as JSON text inside a string, in the order given: 126 for
         // notifications and then 101 for the camera. The camera constant without the AN prefix is
         // a different number, 1, as the goto_setting_adapter row shows.
         A::RequestPermission({QOVAPermissionType::AN_QOVA_PERMISSION_POST_NOTIFICATIONS,
                               QOVAPermissionType::AN_QOVA_PERMISSION_CAMERA});
     }},
    {R"(check_permission_adapter("[]"))", [] { A::CheckPermissionStatus({}); }},
    {R"(goto_setting_adapter("[1]"))", [] { A::GotoSystemSetting({QOVAPermissionType::QOVA_PERMISSION_CAMERA}); }},
    {R"(query_dir_tree_adapter(1))", [] { A::QueryDirTree(1); }},
    {R"(query_dir_node_adapter(1, 2))", [] { A::QueryDirNode(1, 2); }},
    {R"(extend_invoke_adapter("Kervis", "setKervisAppVersion", "1.2"))", [] { A::SetKervisAppVersion("1.2"); }},
    {R"(fetch())", [] { A::Fetch(); }},
    {R"(request_ipinfo_adapter())", [] { A::RequestIPInfo(); }},
    {R"(open_url_adapter("u", 3, 1, 0, 1, {}))",
     [] { A::OpenUrl("u", QOVAWebViewOrientation::Landscape, true, false, true, "{}"); }},
    {R"(get_encrypt_url_adapter("u"))", [] { A::GetEncryptUrl("u"); }},
    {R"(call_js_adapter(null))", [] { A::CallJS({}); }},
};

// Adds nothing to the base fixture; it gives these tests their own suite name.
class AdapterTest : public SdkTest {};

// Walks the table with one script in force. A new API operation needs a row of its own here, since
// nothing else makes the table complete.
TEST_F(AdapterTest, EveryOperationReachesItsEntry)
{
    // Gives each secret a name of its own in the trace. Were two secrets swapped, such as the old
    // and the new password in reset_password_adapter, the row would fail, which a common mask
    // could not show.
    Script(kSecrets);
    for (const Operation& operation : kOperations) {
        operation.m_Call();
        // Taking the trace after each call empties it, so a row is judged by its own line and a
        // failure does not spill into the next row.
        const std::string trace = TakeTrace();
        EXPECT_TRUE(trace.starts_with(operation.m_Trace)) << "got " << trace << "instead of " << operation.m_Trace;
        // A prefix match would miss a second call into the library, so the line ends are counted
        // too: one operation, one line.
        EXPECT_EQ(std::count(trace.begin(), trace.end(), '\n'), 1) << trace;
    }
    // The table checked just the start of this entry; here the line is compared from end to end,
    // with the profile inside.
    A::ModifyProfile(Profile());
    EXPECT_EQ(TakeTrace(), std::string("modify_profile_adapter(") + kProfile + ")\n");
    // The log has gathered the messages of every row by now, so one search covers all the calls
    // made above.
    EXPECT_EQ(m_Log.find("hidden"), std::string::npos);
    EXPECT_EQ(m_Log.find("777"), std::string::npos);
}

// Here no script names the secrets, so they appear as "***". What counts is the key a value stands
// under, not the value itself.
TEST_F(AdapterTest, SecretsReachNeitherTraceNorLog)
{
    // Of the two settings only SDK_KEY is masked; GAME_ID keeps its 7, so the trace stays useful
    // for finding wrong settings.
    A::UpdateConfigs({{"SDK_KEY", "hidden"}, {"GAME_ID", "7"}});
    // Hides one secret in an object inside an array and another in JSON that is itself a string
    // value. Masking has to go down into both, and must write the inner text back with its quotes
    // escaped.
    A::Login("c", "", R"({"a":[{"token":"hidden"}],"extra":"{\"password\":\"hidden\"}"})");
    // Both calls are compared at once, since the trace was not taken between them; the raw string
    // therefore holds two line ends.
    EXPECT_EQ(TakeTrace(), R"(update_configs_adapter({"GAME_ID":"7","SDK_KEY":"***"}, "QOVA")
login_adapter("c", "", {"a":[{"token":"***"}],"extra":"{\"password\":\"***\"}"})
)");
    // A message with no separator cannot be split into a number and an answer, so it ends in the
    // error path, where the raw text could easily slip into the log.
    QOVAMessageCenter::Instance()->OnQOVAMessage(tessel::Digest::ToBase64(R"({"token":"hidden"})"));
    // The log tells the size alone. The 18 bytes are those of the decoded JSON, not of its Base64
    // form, which would be 24 characters long.
    EXPECT_NE(m_Log.find("Error Result, resultJson=<18 bytes>"), std::string::npos) << m_Log;
    EXPECT_EQ(m_Log.find("hidden"), std::string::npos);
}

// Covers failures before, at and after the library: arguments refused early, an entry that does
// not exist, and a script that cannot be carried out.
TEST_F(AdapterTest, AMissingEntryCostsOnlyItsCall)
{
    // Ask swallows the error, logs it under the name given first and returns the fallback, here
    // "dark". Call, a few lines below, has no fallback and throws instead.
    EXPECT_EQ(Adapter::Ask("GetMoon", std::string("dark"), "get_moon_adapter", "x"), "dark");
    EXPECT_NE(m_Log.find("QOVA : GetMoon with unknown error = \nthe library QOVATesselAdapter has no entry"),
              std::string::npos)
        << m_Log;
    EXPECT_THROW(Adapter::Call("get_moon_adapter"), std::runtime_error);
    // A missing profile is the caller's mistake and is thrown back to the caller, before anything
    // reaches the library.
    EXPECT_THROW(A::Register("a", "b", "c", "d", nullptr), std::invalid_argument);
    A::ReportBinary("e", "ab", 3); // longer than its data
    // None of the calls above got as far as leaving a trace, not even the binary report, whose
    // claimed length of 3 is more than the 2 bytes it was given.
    EXPECT_EQ(TakeTrace(), "");
    Script(R"({ "auto_login_adapter": { "answers": [ { "after": "soon" } ] } })"); // no number of milliseconds
    A::AutoLogin();
    // AutoLogin itself returns normally; the failure is to be found only in the log.
    EXPECT_NE(m_Log.find("AutoLogin with unknown error"), std::string::npos);
}

// One answer for each kind, and who hears of it.
TEST_F(AdapterTest, AnswersReachTheirObservers)
{
    std::string heard;
    // Registers one observer that writes down its name and the method id it heard, such as
    // "auth101 ". The record type is worked out from the add function, so one lambda serves every
    // kind of result.
    auto listen = [&]<class H>(const char* name, void (*add)(H), void (*remove)(const H&)) {
        // The name is captured by value because the parameter is gone once listen returns, whereas
        // heard lives as long as the test body and is shared by all the observers.
        Observe(add, remove,
                [&heard, name](const auto& record) { heard += name + std::to_string(record->MethodId) + " "; });
    };
    listen("auth", A::AddAuthResultObserver, A::RemoveAuthResultObserver);
    listen("base", A::AddAuthBaseResultObserver, A::RemoveAuthBaseResultObserver);
    listen("account", A::AddAccountResultObserver, A::RemoveAccountResultObserver);
    listen("token", A::AddIDTokenResultObserver, A::RemoveIDTokenResultObserver);
    listen("friend", A::AddFriendBaseResultObserver, A::RemoveFriendBaseResultObserver);
    listen("friends", A::AddFriendResultObserver, A::RemoveFriendResultObserver);
    listen("web", A::AddWebViewResultObserver, A::RemoveWebViewResultObserver);
    listen("pushbase", A::AddPushBaseResultObserver, A::RemovePushBaseResultObserver);
    listen("push", A::AddPushResultObserver, A::RemovePushResultObserver);
    listen("notice", A::AddNoticeResultObserver, A::RemoveNoticeResultObserver);
    listen("tools", A::AddToolsResultObserver, A::RemoveToolsResultObserver);
    listen("cutout", A::AddCutoutInfoObserver, A::RemoveCutoutInfoObserver);
    listen("reward", A::AddBindRewardResultObserver, A::RemoveBindRewardResultObserver);
    listen("level", A::AddDeviceLevelResultObserver, A::RemoveDeviceLevelResultObserver);
    listen("dir", A::AddDirTreeResultObserver, A::RemoveDirTreeResultObserver);
    listen("compliance", A::AddComplianceResultObserver, A::RemoveComplianceResultObserver);
    listen("customer", A::AddCustomerResultObserver, A::RemoveCustomerResultObserver);
    listen("lbs", A::AddLBSIPInfoResultObserver, A::RemoveLBSIPInfoResultObserver);
    listen("extend", A::AddExtendResultObserver, A::RemoveExtendResultObserver);
    listen("dns", A::AddDNSResultObserver, A::RemoveDNSResultObserver);
    listen("link", A::SetDeepLinkObserver, A::RemoveDeepLinkObserver);
    listen("detect", A::AddDetectNetworkResultObserver, A::RemoveDetectNetworkResultObserver);
    listen("udp", A::AddStartUdpSocketResultObserver, A::RemoveStartUdpSocketResultObserver);
    listen("accelerate", A::AddAccelerateNetworkResultObserver, A::RemoveAccelerateNetworkResultObserver);
    listen("testlog", A::AddAccelerateTestLogObserver, A::RemoveAccelerateTestLogObserver);
    listen("group", A::AddGroupBaseResultObserver, A::RemoveGroupBaseResultObserver);
    listen("permission", A::AddPermissionResultObserver, A::RemovePermissionResultObserver);
    // Lists for each observer the ids it must hear. The last row, with an empty name, holds ids
    // that are known or made up but reach none of the observers above.
    struct {
        const char* m_Who;
        std::vector<int> m_Ids;
    } const kAnswers[] = {
        {"auth",
         {101, 102, 103, 105, 106, 108, 124, 128, 129, 138, 140, 144, 145, 149, 154, 160, 161, 162, 163, 164, 167}},
        {"base", {107, 109, 110, 111, 132, 137, 139, 141, 146, 147, 152, 156}},
        {"account",
         {112, 117, 118, 119, 121, 122, 123, 125, 133, 134, 135, 148, 150, 151, 153, 155, 158, 159, 165, 166}},
        {"token", {130}},
        {"friend", {201, 202, 304, 305, 307}},
        {"friends", {203}},
        {"web", {301, 302, 303, 306, 308}},
        {"pushbase", {401, 402, 403, 404, 410, 411}},
        {"push", {405, 406, 407, 408, 409}},
        {"notice", {501}},
        {"tools", {601, 602}},
        {"cutout", {603}},
        {"reward", {607, 608, 609}},
        {"level", {703}},
        {"dir", {801, 802}},
        {"compliance", {901, 902, 903, 904, 905, 906, 907, 908, 909, 910, 911, 912, 913, 914, 915, 916, 918, 919}},
        {"customer", {1101, 1102, 1103, 1104}},
        {"lbs", {1201}},
        {"extend", {1301}},
        {"dns", {1401}},
        {"link", {1702}},
        {"detect", {1801}},
        {"udp", {1802}},
        {"accelerate", {1803}},
        {"testlog", {1804}},
        {"group", {1901, 1902}},
        {"permission", {2001, 2002, 2003, 2004, 2005}},
        {"", {104, 113, 116, 120, 604, 737, 917, 999, 1001, 1105, 1701, 13100}}, // nobody
    };
    // Start first and let one frame pass, so that in the loop below each answer needs just one
    // frame of its own.
    QOVAMessageCenter::Instance()->Init();
    Frame();
    for (auto& [who, ids] : kAnswers)
        for (int id : ids) {
            // Cleared for each id, so that the comparison below sees one answer alone.
            heard.clear();
            QOVAMessageCenter::OnQOVAResult(id, "{\"method_id\":" + std::to_string(id) + "}");
            Frame();
            // All observers are registered at once and write to the same text, so equality also
            // proves that no other kind heard it. For 107 the text must be "base107 " and nothing
            // more; for the nameless row it must stay empty.
            EXPECT_EQ(heard, *who ? who + std::to_string(id) + " " : "") << id;
        }
    EXPECT_NE(m_Log.find("QOVA_AUTH_GETAUTHRESULT"), std::string::npos);
    EXPECT_EQ(QOVAAuth::CurrentAuthMethod, 13100); // 164 was the last one that enters the game
    // The 109 sent in the loop is still kept, although many other answers came after it.
    EXPECT_EQ(A::GetWakeUpAuthResult()->MethodId, 109);
    QOVAMessageCenter::OnQOVAResult(109, "no JSON");
    // An unreadable answer drops the kept one instead of leaving it stale. This is checked before
    // the next frame, so it happens inside OnQOVAResult and not on delivery.
    EXPECT_EQ(A::GetWakeUpAuthResult(), nullptr);
    Frame(); // or the next test would hear of it
}

TEST_F(AdapterTest, AProfileComesAlongWhenThereIsOne)
{
    std::string heard;
    Observe(A::AddAccountResultObserver, A::RemoveAccountResultObserver, [&](const auto& result) {
        // Writes the return code, the user name or "-", and the extra text or "none", which keeps
        // a missing extra text apart from an empty one.
        heard += std::to_string(result->RetCode) + (result->Profile ? *result->Profile->UserName : "-") +
                 result->ExtraJson.value_or("none") + " ";
    });
    // Four cases: a profile inside the extra text, no extra text, an empty one, and one that is
    // the JSON null. Only the first can yield a profile.
    for (const char* answer : {R"({"extra_json":"{\"user_name\":\"Ann\"}"})", R"({"ret_code":4})",
                               R"({"ret_code":5,"extra_json":""})", R"({"ret_code":6,"extra_json":"null"})"}) {
        // OnFrame is called on the message center itself, and one call is enough to deliver the
        // one answer put in before it.
        QOVAMessageCenter::OnQOVAResult(136, answer);
        QOVAMessageCenter::Instance()->OnFrame();
    }
    // In the first case the extra text turns into "{}" once its profile has been read out. In the
    // others it stays as it came, and the profile pointer is null, so an observer has to check it
    // before use.
    EXPECT_EQ(heard, "0Ann{} 4-none 5- 6-null ");

    Observe(A::AddAccountResultObserver, A::RemoveAccountResultObserver,
            [](const auto& result) { A::ModifyProfile(result->Profile); }); // as a screen for another nick name does
    // The birthday arrives as text here, not as three numbers as in Profile(). It must survive the
    // way in and out again, or changing a nick name would wipe it.
    QOVAMessageCenter::OnQOVAResult(136, R"({"extra_json":"{\"user_name\":\"Ann\",\"birthday\":\"2001-02-03\"}"})");
    QOVAMessageCenter::Instance()->OnFrame();
    EXPECT_NE(TakeTrace().find(R"("birthday":"2001-02-03")"), std::string::npos);
}

// Platform messages carry a method id, the separator @&@ and the JSON answer. They come in two
// ways, which differ in encoding and in how they treat a second separator.
TEST_F(AdapterTest, MessagesOfThePlatformAreAnswersToo)
{
    std::string heard;
    Observe(A::AddAuthBaseResultObserver, A::RemoveAuthBaseResultObserver,
            [&](const auto& result) { heard = std::to_string(result->MethodId) + result->RetMsg.value_or(""); });
    auto* hub = QOVAMessageCenter::Instance();
    // Cut in the middle of the ret_msg value. Joined, the two parts are one valid answer whose
    // text is "a@&@b"; with a closing quote and brace after the first part, the text is just "a".
    const std::string message = R"(107@&@{"method_id":107,"ret_msg":"a)", rest = R"(@&@b"})";
    // A plain message goes through OnWakeLogin and ends its answer at the second separator, so
    // "more" is dropped. The other way takes everything behind the first separator. An id such as
    // "x107" or a missing separator must lead to silence on both ways.
    struct {
        std::string m_Text;
        bool m_Plain;
        const char* m_Heard;
    } const kMessages[] = {
        {message + rest, false, "107a@&@b"}, // the answer may hold the separator
        {message + "\"}@&@more", true, "107a"},
        {"x" + message + rest, false, ""},
        {"x" + message + "\"}", true, ""},
        {"107", false, ""},
        {"107", true, ""},
    };
    Frame();
    for (auto& [text, plain, expected] : kMessages) {
        heard.clear();
        // OnQOVAMessage expects Base64, OnWakeLogin the bare text; mixing them up would make each
        // row fail to decode or to split.
        plain ? hub->OnWakeLogin(text) : hub->OnQOVAMessage(tessel::Digest::ToBase64(text));
        Frame();
        EXPECT_EQ(heard, expected) << text;
    }
    heard.clear();
    // The same wake-up message, now sent by a device event that names the receiver, its method and
    // the text.
    const char* facts =
        R"({"events":[{"at":0,"message":["QOVAMessageCenter","OnWakeLogin","109@&@{\"method_id\":109}"]}]})";
    // Apply returns an error text, so an empty string means that the facts were accepted.
    EXPECT_EQ(tessel::Facts::Apply(*tessel::Json::Parse(facts)), "");
    // Two frames, so that the event can be sent out and the answer it causes can then be
    // delivered.
    Frame();
    Frame();
    EXPECT_EQ(heard, "109");
}

// On the thread that crashed, before its question returns.
TEST_F(AdapterTest, ACrashIsToldWhatTheFirstObserverKnows)
{
    // Asks from a thread of its own and joins it without any frame in between. The reply must
    // therefore come from within OnQOVAResult, as a crashed process may never reach another frame.
    auto ask = [] {
        std::string answer;
        std::thread([&] { answer = QOVAMessageCenter::OnQOVAResult(701, "{}"); }).join();
        return answer;
    };
    EXPECT_EQ(ask(), "");
    auto observe = [&](const OnQOVAResultHandler<QOVABaseResult, std::string>& observer) {
        Observe(A::AddCrashBaseResultObserver, A::RemoveCrashBaseResultObserver, observer);
    };
    // A throwing observer counts as having no answer and must not stop the question. The second
    // one's answer is taken, and the third cannot replace it.
    observe([](const auto&) -> std::string { throw std::runtime_error("broken observer"); });
    observe([](const auto&) { return std::string("level 7"); });
    observe([](const auto&) { return std::string("never asked"); });
    EXPECT_EQ(ask(), "level 7");
}

TEST_F(AdapterTest, FrameTimesAreSampledInTheLastSecondOfEachCycle)
{
    // Starts a new session with the given settings and returns one mark for each of 12 half-second
    // steps: "#" where a sample left a trace, "." where none did.
    auto framesOfSession = [&](const std::string& intervals, const char* isAllowed) {
        Script(R"({ "is_device_info_collect_enable": { "result": )" + std::string(isAllowed) +
               R"( }, "get_config_adapter": { "results": { "ANALYTICS_SESSION_COLLECT_INTERVALS": )" + intervals +
               " } } }");
        // Marking a session starts the cycle again from zero, which is why each pattern below can
        // be read on its own.
        A::MarkSessionLoad("s", "{}");
        // Also empties the trace; otherwise the session's own line would count as a sample in the
        // first step.
        EXPECT_NE(TakeTrace().find("mark_session_load"), std::string::npos) << intervals;
        std::string frames;
        for (int i = 0; i < 12; ++i) {
            QOVAAnalytics::StepFrameTime(0.5f);
            frames += TakeTrace().empty() ? '.' : '#';
        }
        return frames;
    };
    // With a cycle of 3 seconds, samples fall where the time has reached 2 but not yet 3 seconds.
    // Steps 4 and 5 are at 2.0 and 2.5, steps 10 and 11 at 5.0 and 5.5.
    EXPECT_EQ(framesOfSession(R"({"frame_time":3})", "1"), "...##....##.");
    // With no setting the cycle is 5 seconds: steps 8 and 9 are at 4.0 and 4.5 seconds, and the
    // next samples would come after the 12 steps.
    EXPECT_EQ(framesOfSession("{}", "1"), ".......##...");
    // Without leave to collect, the interval does not matter and nothing is sampled.
    EXPECT_EQ(framesOfSession(R"({"frame_time":3})", "0"), "............");
    // Opens a session known to sample and runs it for 6 seconds, two whole cycles, so that the
    // next steps would begin a third.
    framesOfSession(R"({"frame_time":3})", "1");
    A::MarkSessionClosed();
    // Throws away the line left by closing the session, so that only samples could show up below.
    TakeTrace();
    // Six steps are a full 3-second cycle, long enough to meet its sampling second if closing had
    // not stopped it.
    for (int i = 0; i < 6; ++i)
        QOVAAnalytics::StepFrameTime(0.5f);
    EXPECT_EQ(TakeTrace(), "");
    // Text in place of a number, a number too large for 32 signed bits, cut-off JSON inside a
    // string, and an array. Each must fall back to the 5-second cycle and say so in the log.
    for (const char* damaged :
         {R"({"frame_time":"soon"})", R"({"frame_time":3000000000})", R"("{\"frame_ti")", "[3]"}) {
        EXPECT_EQ(framesOfSession(damaged, "1"), ".......##...") << damaged;
        EXPECT_NE(m_Log.find("ANALYTICS_SESSION_COLLECT_INTERVALS names no whole seconds"), std::string::npos);
        // Emptied so that the next damaged value has to cause its own message.
        m_Log.clear();
    }
}

// Four threads send while this one runs frames. The test checks that nothing is lost or doubled,
// that order holds within each thread, and that a frame delivers a single answer.
TEST_F(AdapterTest, NoneOfTenThousandAnswersIsLost)
{
    constexpr int kThreads = 4, kEach = 2500;
    // The last number heard from each thread. Starting at -1 makes the first expected number 0.
    std::vector<int> last(kThreads, -1);
    int total = 0;
    // These answers are delivered by Frame on the test's own thread, so the counters need no lock.
    // RetCode carries the sender's thread number and ThirdCode its running count.
    Observe(A::AddAuthBaseResultObserver, A::RemoveAuthBaseResultObserver,
            [&](const std::shared_ptr<QOVABaseResult>& answer) {
                ++total;
                EXPECT_EQ(answer->ThirdCode, last[answer->RetCode] + 1); // in each thread's order
                last[answer->RetCode] = answer->ThirdCode;
            });
    QOVAMessageCenter::Instance()->Init();
    std::vector<std::thread> threads;
    for (int t = 0; t < kThreads; ++t)
        threads.emplace_back([t] {
            for (int i = 0; i < kEach; ++i)
                QOVAMessageCenter::OnQOVAResult(107, "{\"ret_code\":" + std::to_string(t) +
                                                         ",\"ret\":" + std::to_string(i) + "}");
        });
    Frame(); // the component starts
    for (auto& thread : threads)
        thread.join();
    QOVAMessageCenter::OnQOVAResult(107, "no JSON"); // costs only itself
    // Continues thread 0, whose last number was 2499, so the order check in the observer holds for
    // this answer too.
    QOVAMessageCenter::OnQOVAResult(107, "{\"ret_code\":0,\"ret\":2500}");
    // The frame during the sending may or may not have delivered an answer, depending on the
    // threads, so the next check compares with this count and not with a fixed number.
    const int before = total;
    Frame();
    EXPECT_EQ(total, before + 1); // one a frame
    // Two frames more than the threads sent answers: enough for what is still waiting, even if the
    // unreadable answer uses up a frame.
    for (int i = 0; i < kThreads * kEach + 2; ++i)
        Frame();
    // The 10000 answers of the threads and the one sent after them; the unreadable one is not
    // counted.
    EXPECT_EQ(total, kThreads * kEach + 1);
}

// Calls the observer list directly, with observers that remove themselves, are added twice or
// throw.
TEST_F(AdapterTest, ObserversMayChangeTheirListWhileItIsWalked)
{
    std::string heard;
    auto observe = [&](const OnQOVAResultHandler<QOVABaseResult>& observer) {
        Observe(A::SetDeepLinkObserver, A::RemoveDeepLinkObserver, observer);
    };
    // Declared before it is set because the lambda refers to it: the observer needs its own
    // handler to take itself off the list.
    OnQOVAResultHandler<QOVABaseResult> first;
    first = OnQOVAResultHandler<QOVABaseResult>([&](const auto&) {
        heard += 'a';
        QOVALBS::RequestIPInfo();
        A::RemoveDeepLinkObserver(first);
    });
    observe(first);
    observe(first); // once is enough
    observe([&](const auto&) { heard += 'b'; });
    // Stands between b and c on purpose: c must still be heard after this one has thrown.
    observe([&](const auto&) -> void { throw std::runtime_error("broken observer"); });
    observe([&](const auto&) { heard += 'c'; });
    for (int i = 0; i < 2; ++i)
        QOVADeepLink::DeepLinkResultEvents.Answer("{}");
    // The first round gives "abc", with a heard once although it was added twice. By the second
    // round a has removed itself, which leaves "bc"; the removal must not make the walk skip b.
    EXPECT_EQ(heard, "abcbc");
    EXPECT_NE(m_Log.find("broken observer"), std::string::npos);
}

// An observer bound to an object has to be released after that object ends, even on a list that
// never gets an answer, or such entries would pile up.
TEST_F(AdapterTest, AnEndedObserverIsLetGoWhenTheNextOneComesThoughNoAnswerEverDoes)
{
    struct Observer : tessel::Object {
        void Hear(std::shared_ptr<QOVABaseResult>) {}
    };
    auto* observer = new Observer;
    OnQOVAResultHandler<QOVABaseResult> handler(observer, &Observer::Hear);
    // Taken before the handler is moved away. A weak pointer watches the target without keeping it
    // alive.
    const std::weak_ptr target = handler.GetTarget();
    // Moved and not copied, because a copy left in this function would keep the target alive and
    // the check at the end would fail.
    A::SetDeepLinkObserver(std::move(handler));
    tessel::DestroyNow(observer);
    // Adding another observer is what clears out the ended one; nothing is answered in between.
    Observe(A::SetDeepLinkObserver, A::RemoveDeepLinkObserver, [](const auto&) {});
    EXPECT_TRUE(target.expired());
}

// An observer is added from inside a log handler while another one is being added, so the list
// must neither lock up nor get lost in the nested change.
TEST_F(AdapterTest, WhoeverReadsTheLogMayObserve)
{
    // The test rests on adding an observer leaving a log entry at this level. Without an entry the
    // handler would not run, and only one observer would hear.
    QOVALog::SetLevel(QOVALog::Level::Log);
    int heard = 0;
    // Kept in a variable because the same handler is needed again to remove it.
    const tessel::Event<const tessel::LogEntry&>::Handler onEntry = [&](const tessel::LogEntry&) {
        Observe(A::AddDetectNetworkResultObserver, A::RemoveDetectNetworkResultObserver, [&](const auto&) { ++heard; });
    };
    tessel::Log::s_OnEntry.Add(onEntry);
    Observe(A::AddDetectNetworkResultObserver, A::RemoveDetectNetworkResultObserver, [&](const auto&) { ++heard; });
    // Removed before the answer is sent, so that entries logged from here on add no further
    // observers.
    tessel::Log::s_OnEntry.Remove(onEntry);
    QOVATools::DetectNetWortResultEvents.Answer("{}");
    // One is the observer added openly, the other the one added by the handler in the middle of
    // it. A higher count would mean that the handler had been started again by its own call.
    EXPECT_EQ(heard, 2);
}

// The shutdown is called from within an answer on the adapter's own thread. Were it to wait for
// that thread to finish, it would wait for itself forever.
TEST_F(AdapterTest, APageScriptMayEndTheSdk)
{
    Script(R"({ "call_js_adapter": { "answers": [ { "method": 303 } ] } })");
    QOVAMessageCenter::Instance()->Init();
    // Atomic because it is set on the adapter's thread and read on this one.
    std::atomic<bool> hasEnded = false;
    Observe(A::AddWebViewResultObserver, A::RemoveWebViewResultObserver, [&](const auto&) { // on the adapter's thread
        A::ShutdownSDK();
        hasEnded = true;
    });
    A::CallJS("{}");
    // No frame is run here: this answer reaches its observer without one. The wait also keeps
    // hasEnded alive until the observer has written to it.
    for (const Deadline deadline; !hasEnded; deadline.Check())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

TEST_F(AdapterTest, StartsAgainAfterItsEnd)
{
    Script(R"({ "reset_guest_adapter": { "answers": [ { "method": 111 } ] } })");
    int answers = 0;
    // Added once, before the first start, and still heard in the second round: the shutdown does
    // not clear the observers.
    Observe(A::AddAuthBaseResultObserver, A::RemoveAuthBaseResultObserver, [&](const auto&) { ++answers; });
    for (int start = 1; start <= 2; ++start) {
        A::InitSDK();
        // The second start has to set up the library and its callback again, in this order, just
        // as the first one did.
        EXPECT_TRUE(TakeTrace().starts_with("tessel_init_adapter()\nset_tessel_callback_adapter()\n")) << start;
        A::InitSDK();
        EXPECT_EQ(TakeTrace(), "") << "it runs already";
        A::ResetGuest();
        // The scripted answer comes in its own time, so frames are run until it is there. The
        // limit makes a lost answer fail the check below and not hang the test.
        for (int i = 0; i < 5000 && answers < start; ++i) {
            Frame();
            std::this_thread::yield();
        }
        EXPECT_EQ(answers, start);
        A::ShutdownSDK();
        // Drops what the shutdown left, so that the next round's trace begins with its own start.
        TakeTrace();
    }
}

// The whole way through: start, login, the answers, entering the game and the stop of the engine.
TEST_F(AdapterTest, SignsInThroughTheScriptedLibrary)
{
    // The login answers twice with the same record. The list of crash channels has an empty entry
    // in the middle and a name, "Moon", for which there is no channel.
    Script(
        R"({ "login_adapter": { "answers": [ { "method": 102, "times": 2, "json": { "method_id": 102, "openid": "o1", "token": "t" } } ] },
                "get_auth_result_adapter": { "result": { "openid": "o1" } },
                "get_config_adapter": { "results": { "ANALYTICS_CRASH_CHANNEL": "Veska,,Moon" } },
                "extend_invoke_adapter": { "result": "text" } })");
    A::InitSDK();
    A::InitSDK(); // once
    int answers = 0;
    Observe(A::AddAuthResultObserver, A::RemoveAuthResultObserver, [&](const std::shared_ptr<QOVAAuthResult>& result) {
        ++answers;
        EXPECT_EQ(result->OpenId, "o1");
        // The first two answers come from the login; the third is the one EnterGame sends, with an
        // id of its own.
        EXPECT_EQ(result->MethodId, answers < 3 ? 102 : 13100);
    });
    A::Login("Guest");
    for (int i = 0; i < 5000 && answers < 2; ++i) {
        Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(answers, 2); // this answer comes twice
    A::EnterGame();
    // Checked with no frame in between, so EnterGame tells the observers before it returns.
    EXPECT_EQ(answers, 3);
    EXPECT_EQ(A::ExtendInvoke("a", "b", "c"), "text");
    // The name looked for is built around the entry "Moon". A channel that cannot be found is
    // logged, and the start goes on, as the login above shows.
    EXPECT_NE(m_Log.find("InitCrash failed there is no crash channel QOVA.QOVAMoonCrash"), std::string::npos) << m_Log;
    TakeTrace();
    // Nobody calls ShutdownSDK here: stopping the engine has to shut the library down too, and
    // exactly once. The trace was emptied just before, so this line must stand alone.
    tessel::Engine::Stop();
    EXPECT_EQ(TakeTrace(), "tessel_shutdown_adapter()\n");
}

} // namespace
