/*
 * Forwards each call to an entry of the native library by name, with one integer as its argument.
 */
#include "src/for_native_callers/druv_api.h"

#include "src/sdk/adapter/adapter.h"

namespace DRUV {

namespace {
void Call(const char* operation, const char* entry, int32_t argument)
{
    // Loaded at the first call and never deleted, so it outlasts other statics at exit.
    static auto* library = new tessel::NativeLibrary("DRUV");
    QOVA::Adapter::Guard(operation, [&] { library->Entry<void(int32_t)>(entry)(argument); });
}
} // namespace

void DRUVAPI::Init(QOVA::DRUVModule module_)
{
    Call("Init", "druv_init", static_cast<int32_t>(module_));
}
void DRUVAPI::SetDialTestEnabled(bool isEnabled)
{
    // The bool travels as 0 or 1.
    Call("SetDialTestEnabled", "druv_set_dial_test_enabled", isEnabled);
}

} // namespace DRUV
