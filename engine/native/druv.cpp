// Network acceleration.
#include "engine/native/scripted_library.h"

extern const char* const kLibraryName = "DRUV";

ENTRY(void, druv_init, (int32_t module_), module_)
ENTRY(void, druv_set_dial_test_enabled, (int32_t isEnabled), isEnabled)
