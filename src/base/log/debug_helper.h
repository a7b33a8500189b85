// Sets the log up from the configuration's level, and reports every exception that reaches the engine's log: to the
// usage reports, in a message box, and to the scripts.
#pragma once
#include <string>

struct DebugHelper {
    // A level name in any letter case, or its number. Works once: the configuration may have done it before the boot
    // component.
    static void InitLogWrapper(const std::string& levelText);
    static bool HasInited();
    static std::string GetLocalLogFolder(); // "…/logs/", empty while no storage is known

    static void Reset(); // for the next start in the same process
};
