// The entries of the library "QOVAGameNative". Each call throws when the library or its entry is missing.
#pragma once
#include "engine/native/native_library.h"

#include <cstdint>

class NativeComponent {
public:
    using Text = const char*;                                               // the caller's, for the length of the call
    using ResultCallback = void (*)(uint32_t code, Text seq_id, Text text); // any thread
    using PathCallback = void (*)(Text file_path);                          // before GetFramePath returns

    static void Init(void* luaState) { Call("GameNative_Init", luaState); }
    static void SetPostCallback(ResultCallback callback) { Call("GameNative_SetPostCallback", callback); }
    static void SetDownloadCallback(ResultCallback callback) { Call("GameNative_SetDownloadCallback", callback); }
    static void GetFramePath(PathCallback callback) { Call("GameNative_GetFramePath", callback); } // none: forget it
    static void ReportEvent(int32_t step, Text step_name, bool result, int32_t error_code, Text error_msg)
    {
        Call("GameNative_ReportGameNativeSDKEvent", step, step_name, result, error_code, error_msg);
    }
    static void ReportError(Text error_name, int32_t error_code, Text error_msg, Text extra_json)
    {
        Call("GameNative_ReportGameNativeSDKError", error_name, error_code, error_msg, extra_json);
    }

    inline static tessel::NativeLibrary s_Installed{"QOVAGameNative"};
    inline static tessel::NativeLibrary* s_Library = &s_Installed; // tests put a missing one here

private:
    template <class... A>
    static void Call(const char* entry, A... arguments)
    {
        s_Library->Entry<void(A...)>(entry)(arguments...);
    }
};
