// The data-reporting library.
#include "engine/native/scripted_library.h"

extern const char* const kLibraryName = "Rivquel";

ENTRY(int32_t, rvq_initialize, (Text appID, Text appChannel, int32_t test), appID, appChannel, test)
ENTRY(void, rvq_enable_report, (int32_t enable), enable)
ENTRY(void, rvq_enable_device_info, (int32_t enable), enable)
ENTRY(void, rvq_release_instance, ())
ENTRY(intptr_t, rvq_get_uid, ())
ENTRY(void, rvq_set_log, (int32_t level), level)
ENTRY(void, rvq_report_event, (int32_t srcId, Text eventName, const void* data, int32_t len, int32_t isBinary), srcId,
      eventName, Bytes(data, len), len, isBinary)
ENTRY(char*, rvq_get_session_id, ())
ENTRY(char*, rvq_get_sdk_version, ())
ENTRY(void, rvq_set_router_address, (int32_t isTest, Text url), isTest, url)
ENTRY(void, rvq_report_login, (int32_t platform, Text openid), platform, openid)
ENTRY(char*, rvq_get_string_device_info, (Text key), key)
ENTRY(int64_t, rvq_get_long_device_info, (Text key), key)
ENTRY(int32_t, rvq_get_bool_device_info, (Text key), key)
ENTRY(int32_t, rvq_set_string_device_info, (Text key, Text value), key, value)
ENTRY(int32_t, rvq_set_long_device_info, (Text key, int64_t value), key, value)
ENTRY(int32_t, rvq_set_bool_device_info, (Text key, int32_t value), key, value)
