// The crash-report library.
#include "engine/native/scripted_library.h"

extern const char* const kLibraryName = "ZYQMCrash";

ENTRY(void, zyqm_set_server_url, (Text url), url)
ENTRY(void, zyqm_init, (Text appId), appId)
ENTRY(void, zyqm_register_monitors, ())
ENTRY(void, zyqm_set_callback, (const void* callback), callback)
ENTRY(void, zyqm_set_app_version, (Text version), version)
ENTRY(void, zyqm_report, (Text kind, Text message, Text stack), kind, message, stack)
ENTRY(void, zyqm_test_java_crash, ())
ENTRY(void, zyqm_test_native_crash, ())
