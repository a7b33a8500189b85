// The entries of the account SDK's adapter. Truth values are int32; text results lie on the C heap and go to the
// caller.
#include "engine/native/scripted_library.h"

extern const char* const kLibraryName = "QOVATesselAdapter";

ENTRY(void, tessel_init_adapter, ())
extern "C" void tessel_shutdown_adapter()
{
    Run<void>("tessel_shutdown_adapter", "");
    scripted::Stop();
}
extern "C" void set_tessel_callback_adapter(Handler handler)
{
    Run<void>("set_tessel_callback_adapter", "");
    scripted::SetHandler(handler);
}

// Tools
ENTRY(int32_t, is_app_installed_adapter, (Text channels, Text extraJson), channels, extraJson)
ENTRY(void, open_deep_link_adapter, (Text link), link)
ENTRY(int32_t, convert_short_url_adapter, (Text url, Text typeMark), url, typeMark)
ENTRY(char*, get_ip_by_host_adapter, (Text host), host)
ENTRY(void, query_ip_by_host_adapter, (Text host), host)
ENTRY(void, remove_host_cache_adapter, (Text host), host)
ENTRY(void, set_dns_region_adapter, (Text region), region)
ENTRY(char*, get_current_sdk_version_adapter, ())
ENTRY(int32_t, get_store_channel_adapter, ())
ENTRY(void, load_cutout_data_adapter, ())
ENTRY(void, start_detect_network_adapter, (Text id), id)
ENTRY(void, start_udp_socket_adapter, (Text id, uint32_t count, Text extra_json), id, count, extra_json)
ENTRY(int32_t, show_rating_alert_adapter, ())
ENTRY(void, query_bind_reward_status_adapter, (Text event_id), event_id)
ENTRY(void, query_reward_list_status_adapter, (Text event_id, Text extra_json), event_id, extra_json)
ENTRY(void, send_bind_reward_adapter, (Text event_id, Text extra_json), event_id, extra_json)
ENTRY(void, SetRewardExtraJson, (Text extra_json), extra_json)
ENTRY(char*, GetRewardExtraJson, ())
ENTRY(char*, get_config_adapter, (Text key, Text project), key, project)
ENTRY(int32_t, update_configs_adapter, (Text configsJson, Text project), configsJson, project)
ENTRY(int32_t, update_config_adapter, (Text key, Text value, Text project), key, value, project)
ENTRY(char*, get_channel_version_adapter, (Text channel), channel)
ENTRY(int64_t, get_battery_level_adapter, ())
ENTRY(void, apply_permission_adapter, ())

// Account: sign-in and binding
ENTRY(void, auto_login_adapter, ())
ENTRY(void, login_adapter, (Text channel, Text permissions, Text extraJson), channel, permissions, extraJson)
ENTRY(void, logout_adapter, (Text channel, int32_t channelOnly), channel, channelOnly)
ENTRY(char*, get_auth_result_adapter, ())
ENTRY(void, bind_adapter, (Text channel, Text permissions, Text extraJson), channel, permissions, extraJson)
ENTRY(void, unbind_adapter, (int32_t channelid, Text uid, Text extraJson), channelid, uid, extraJson)
ENTRY(void, query_can_bind_adapter,
      (int32_t channelid, int32_t account_type, int32_t account_plat_type, Text account, Text phone_area_code,
       Text extra_json),
      channelid, account_type, account_plat_type, account, phone_area_code, extra_json)
ENTRY(void, set_account_info_adapter,
      (Text channel, int32_t channelId, Text langType, int32_t accountPlatType, Text extraJson), channel, channelId,
      langType, accountPlatType, extraJson)
ENTRY(void, reset_guest_adapter, ())
ENTRY(void, query_user_info_adapter, ())
ENTRY(void, query_bind_info_adapter, ())
ENTRY(void, login_with_confirm_code_adapter, (int32_t actionType, Text confirmcode, Text extraJson), actionType,
      confirmcode, extraJson)
ENTRY(void, request_login_with_confirm_code_adapter, (Text channelId, Text confirmCode, Text extraJson), channelId,
      confirmCode, extraJson)
ENTRY(void, request_bind_data_for_account_adapter, (Text uid, Text token, Text extraJson), uid, token, extraJson)
ENTRY(void, login_using_plugin_cache_adapter, ())
ENTRY(void, bind_using_plugin_cache_adapter, ())
ENTRY(void, auto_login_for_ov_adapter, ())
ENTRY(void, login_for_ov_adapter, (Text channel, Text permissions, Text extraJson), channel, permissions, extraJson)
ENTRY(void, launch_account_ui_adapter, (int32_t type, Text extraJson), type, extraJson)
ENTRY(int32_t, switch_user_adapter, (int32_t useLaunchUser), useLaunchUser)

// Account: the publisher's own account, profile and documents
ENTRY(void, register_adapter,
      (Text account, Text password, int32_t accountType, Text verifyCode, Text phoneAreaCode, Text profileJson,
       Text extraJson),
      account, password, accountType, verifyCode, phoneAreaCode, profileJson, extraJson)
ENTRY(void, request_verify_code_adapter,
      (Text account, int32_t codeType, int32_t accountType, Text phoneAreaCode, Text extraJson), account, codeType,
      accountType, phoneAreaCode, extraJson)
ENTRY(void, query_verify_code_status_adapter,
      (Text account, int32_t accountType, Text verifyCode, int32_t codeType, Text phoneAreaCode, Text extraJson),
      account, accountType, verifyCode, codeType, phoneAreaCode, extraJson)
ENTRY(void, reset_password_adapter,
      (int32_t verifyType, Text account, Text password, Text oldPassword, int32_t accountType, Text verifyCode,
       Text phoneAreaCode, Text extraJson),
      verifyType, account, password, oldPassword, accountType, verifyCode, phoneAreaCode, extraJson)
ENTRY(void, modify_account_adapter,
      (int32_t verifyType, Text account, Text password, int32_t accountType, Text verifyCode, Text accountModify,
       Text verifyCodeModify, int32_t accountTypeModify, Text phoneAreaCode, Text phoneAreaCodeModify, Text extraJson),
      verifyType, account, password, accountType, verifyCode, accountModify, verifyCodeModify, accountTypeModify,
      phoneAreaCode, phoneAreaCodeModify, extraJson)
ENTRY(void, query_register_status_adapter, (Text account, int32_t accountType, Text phoneAreaCode, Text extraJson),
      account, accountType, phoneAreaCode, extraJson)
ENTRY(void, query_is_receive_email_adapter, (Text account, int32_t accountType, Text phoneAreaCode, Text extraJson),
      account, accountType, phoneAreaCode, extraJson)
ENTRY(void, change_is_receive_email_adapter, (int32_t is_receive), is_receive)
ENTRY(void, query_user_name_status_adapter, (Text userName), userName)
ENTRY(void, modify_profile_adapter, (Text profileJson), profileJson)
ENTRY(void, query_account_profile_adapter, ())
ENTRY(void, query_account_registraion_Info, ())
ENTRY(void, request_account_token_info_adapter, (Text extraJson), extraJson)
ENTRY(void, request_get_recent_login_days_adapter, (Text recentDay, Text extraJson), recentDay, extraJson)
ENTRY(void, query_login_record_adapter, ())
ENTRY(void, query_data_protection_acceptance_adapter, ())
ENTRY(void, modify_data_protection_acceptance_adapter, (Text tos_ver, Text pp_ver), tos_ver, pp_ver)
ENTRY(void, query_legal_documents_accepted_version_adapter, ())
ENTRY(void, modify_legal_documents_accepted_version_adapter, (Text version), version)
ENTRY(void, query_need_upgrade_and_provision_info_adapter, ())
ENTRY(void, set_provision_adapter,
      (Text user_agreed_game_tos, Text user_agreed_game_pp, Text user_agreed_ov_pp, Text user_agreed_ov_dt,
       Text user_agreed_ov_tos, int32_t is_recv_email),
      user_agreed_game_tos, user_agreed_game_pp, user_agreed_ov_pp, user_agreed_ov_dt, user_agreed_ov_tos,
      is_recv_email)
ENTRY(void, upgrade_sacc_to_ov_adapter, ())
ENTRY(void, get_ov_uid_and_token_for_adult_cert_adapter, ())
ENTRY(void, generate_transfer_code_adapter, (Text password), password)
ENTRY(void, query_transfer_code_adapter, ())
ENTRY(void, transfer_account_adapter, (Text transferCode, Text password), transferCode, password)
ENTRY(void, cancel_account_deletion_adapter, ())
ENTRY(void, cancel_ov_account_deletion_adapter, ())
ENTRY(void, query_id_token_adapter, ())
ENTRY(char*, get_id_token_result_adapter, ())

// Analytics
ENTRY(void, init_adapter, ())
ENTRY(void, report_event_adapter, (Text eventName, Text paramsJson, Text specificChannel, Text extraJson), eventName,
      paramsJson, specificChannel, extraJson)
ENTRY(void, report_revenue_adapter,
      (Text eventName, Text paramsJson, Text currency, Text revenueValue, Text specificChannel, Text extraJson),
      eventName, paramsJson, currency, revenueValue, specificChannel, extraJson)
ENTRY(void, report_binary_adapter, (Text eventName, Text data, int32_t length, Text specificChannel), eventName,
      Bytes(data, length), length, specificChannel)
ENTRY(char*, flush_qova_events_adapter, ())
ENTRY(void, restart_analytics_adapter, ())
ENTRY(void, stop_analytics_adapter, ())
ENTRY(char*, get_instance_id_adapter, (Text channel), channel)
ENTRY(void, start_trace_route_adapter, (Text id), id)
ENTRY(char*, stop_trace_route_adapter, ())
ENTRY(void, log_crash_info_adapter, (int32_t level, Text tag, Text log), level, tag, log)
ENTRY(void, set_crash_user_value_adapter, (Text k, Text v), k, v)
ENTRY(void, set_crash_user_id_adapter, (Text userId), userId)
ENTRY(void, tessel_crash_callback_adapter, ())
ENTRY(void, report_exception_adapter,
      (int32_t type, Text exceptionName, Text exceptionMsg, Text exceptionStack, Text paramsJson), type, exceptionName,
      exceptionMsg, exceptionStack, paramsJson)
ENTRY(void, mark_session_load, (Text sessionName, Text extra_json), sessionName, extra_json)
ENTRY(void, set_session_extra_param, (Text extra_json), extra_json)
ENTRY(void, mark_session_closed, ())
ENTRY(void, post_network_latency_in_session, (int32_t latencyMs), latencyMs)
ENTRY(void, post_frame_time_in_session, (float deltaSeconds), deltaSeconds)
ENTRY(int32_t, report_custom_event_step,
      (Text eventName, uint32_t step, Text stepName, int32_t result, int32_t errorCode, Text paramsJson), eventName,
      step, stepName, result, errorCode, paramsJson)
ENTRY(int32_t, report_login_step, (uint32_t step, Text stepName, int32_t result, int32_t errorCode, Text paramsJson),
      step, stepName, result, errorCode, paramsJson)
ENTRY(int32_t, report_pay_step, (uint32_t step, Text stepName, int32_t result, int32_t errorCode, Text paramsJson),
      step, stepName, result, errorCode, paramsJson)
ENTRY(int32_t, report_funnel, (int32_t step_name, int32_t error_code), step_name, error_code)
ENTRY(int32_t, report_funnel_custom_event, (Text l1_event_name, Text l2_event_name, int32_t error_code), l1_event_name,
      l2_event_name, error_code)
ENTRY(int32_t, get_device_level, ())
ENTRY(int32_t, test_judge_custom_device_level, (Text parseJson), parseJson)
ENTRY(void, query_device_level, ())
ENTRY(void, set_device_level, (int32_t level), level)
ENTRY(char*, get_device_info_adapter, (Text extra_josn), extra_josn)
ENTRY(int32_t, is_device_info_collect_enable, (Text deviceInfoName), deviceInfoName)
ENTRY(int32_t, set_collection_stop, ())
ENTRY(int32_t, set_collection_resume, ())
ENTRY(void, zax_init, (Text guid, Text sceneid, int32_t is_autopoll, int32_t is_autoreport), guid, sceneid, is_autopoll,
      is_autoreport)
ENTRY(void, zax_start, ())
ENTRY(void, zax_refresh, ())
ENTRY(void, zax_switch_guid, (Text guid), guid)
ENTRY(char*, zax_get_expinfo_by_layercode, (Text layer, int32_t is_report), layer, is_report)
ENTRY(char*, zax_get_expinfo_by_name, (Text name, int32_t is_report), name, is_report)

// Compliance
ENTRY(int32_t, set_user_profile_adapter, (Text gameid, Text openid, Text token, int32_t channelid, Text region), gameid,
      openid, token, channelid, region)
ENTRY(void, query_user_status_adapter, ())
ENTRY(void, set_adulthood_adapter, (int32_t status), status)
ENTRY(void, set_eu_agree_status_adapter, (int32_t status), status)
ENTRY(void, send_email_adapter, (Text email, Text user_name), email, user_name)
ENTRY(void, commit_birthday_adapter, (Text birthday), birthday)
ENTRY(void, set_parent_certificate_status_adapter, (int32_t status), status)
ENTRY(void, query_is_eea, (Text region), region)
ENTRY(void, verify_credit_card_adapter, ())
ENTRY(int32_t, compliance_init_adapter, ())
ENTRY(int32_t, compliance_init_with_params_adapter, (Text gameid, Text openid, Text token, int32_t channelid), gameid,
      openid, token, channelid)
ENTRY(void, compliance_set_user_info_with_age_adapter, (Text region, int32_t status), region, status)
ENTRY(void, compliance_set_user_info_with_birthday_adapter, (Text region, Text birthday), region, birthday)
ENTRY(void, compliance_query_user_info_adapter, ())
ENTRY(void, compliance_query_strategy_adapter, (Text region), region)
ENTRY(void, verify_real_name_adapter, ())
ENTRY(void, query_user_info_with_openid_adapter, (Text openid, int32_t is_openid, int32_t channel_id), openid,
      is_openid, channel_id)

// Customer service
ENTRY(void, init_customer_adapter, (Text infoJson), infoJson)
ENTRY(void, show_all_faq_sections_adapter, ())
ENTRY(void, show_faq_section_adapter, (Text sectionId), sectionId)
ENTRY(void, show_single_faq_adapter, (Text faqId), faqId)
ENTRY(void, update_user_info_adapter, (Text infoJson), infoJson)
ENTRY(void, set_log_path_adapter, (Text logPath), logPath)
ENTRY(void, open_unread_message_adapter, (Text uid, Text pushToken), uid, pushToken)
ENTRY(void, update_language_adapter, (Text lan), lan)

// Push, friends, groups, notices
ENTRY(void, register_push_adapter, (Text channel, Text account), channel, account)
ENTRY(void, unregister_push_adapter, (Text channel), channel)
ENTRY(void, set_tag_adapter, (Text channel, Text tag), channel, tag)
ENTRY(void, delete_tag_adapter, (Text channel, Text tag), channel, tag)
ENTRY(void, add_local_notification_adapter, (Text channel, Text localNotificationJson), channel, localNotificationJson)
ENTRY(void, clear_local_notifications_adapter, (Text channel), channel)
ENTRY(void, send_message_adapter, (Text infoJson, Text channel), infoJson, channel)
ENTRY(void, share_adapter, (Text infoJson, Text channel), infoJson, channel)
ENTRY(void, query_friends_adapter, (int32_t page, int32_t count, int32_t isInGame, Text channel, Text extraJson), page,
      count, isInGame, channel, extraJson)
ENTRY(void, show_group_agreement_window_adapter, (Text channel), channel)
ENTRY(void, show_group_chat_room_adapter, (Text infoJson, Text channel), infoJson, channel)
ENTRY(char*, load_notice_data_adapter, (Text region, Text langType, Text extraJson), region, langType, extraJson)

// Permissions, directory, extensions, deep links, location, web view
ENTRY(void, request_permission_adapter, (Text permissions), permissions)
ENTRY(void, check_permission_adapter, (Text permissions), permissions)
ENTRY(void, goto_setting_adapter, (Text permissions), permissions)
ENTRY(void, query_dir_tree_adapter, (int32_t tree_id), tree_id)
ENTRY(void, query_dir_node_adapter, (int32_t tree_id, int32_t node_id), tree_id, node_id)
ENTRY(char*, extend_invoke_adapter, (Text channel, Text extend_method_name, Text params_json), channel,
      extend_method_name, params_json)
ENTRY(char*, fetch, ())
ENTRY(void, request_ipinfo_adapter, ())
ENTRY(void, open_url_adapter,
      (Text url, int32_t screenOrientation, int32_t fullScreenEnable, int32_t encryptEnable,
       int32_t systemBrowserEnable, Text extraJson),
      url, screenOrientation, fullScreenEnable, encryptEnable, systemBrowserEnable, extraJson)
ENTRY(char*, get_encrypt_url_adapter, (Text url), url)
ENTRY(void, call_js_adapter, (Text jsonJsParam), jsonJsParam)
