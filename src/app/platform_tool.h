// Which platform the client runs on, as the servers and the login know it.
#pragma once
#include "engine/device/application.h"

#include <cstdint>

enum class ClientRuntimeOS : int32_t { CRO_PC = 0, CRO_ANDROID = 1, CRO_IOS = 2, CRO_Editor = 20 };

struct PlatformTool {
    static ClientRuntimeOS GetPlatformOS()
    {
        switch (tessel::Application::GetPlatform()) {
        case tessel::Platform::Android:
            return ClientRuntimeOS::CRO_ANDROID;
        case tessel::Platform::IPhone:
        // A Mac counts as iOS, so IsIos() is true there and IsTesselEditor() is false.
        case tessel::Platform::MacOs:
            return ClientRuntimeOS::CRO_IOS;
        case tessel::Platform::Windows:
            return ClientRuntimeOS::CRO_PC;
        // Platforms not named above, Linux among them, count as a developer's machine; a new one
        // needs its own case before IsTesselEditor() turns false on it.
        default:
            return ClientRuntimeOS::CRO_Editor;
        }
    }
    static bool IsTesselEditor() { return GetPlatformOS() == ClientRuntimeOS::CRO_Editor; } // a developer's machine
    static bool IsIos() { return GetPlatformOS() == ClientRuntimeOS::CRO_IOS; }
    static bool IsAndroid() { return GetPlatformOS() == ClientRuntimeOS::CRO_ANDROID; }
};
