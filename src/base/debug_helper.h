// Sets the log up from the configuration's level, and reports every exception that reaches the engine's log: to the usage
// reports, in a message box, and to the scripts.
#pragma once
#include "engine/core/value.h"

#include <functional>
#include <string>

struct DebugHelper {
    // A level name in any letter case, or its number. Works once: the configuration may have done it before the boot component.
    static void InitLogWrapper(const std::string& levelText);
    static bool HasInited();
    static std::string GetLocalLogFolder(); // "…/logs/", empty while no storage is known

    // What lies above this folder and is filled from there; each may be none.
    struct Above {
        std::function<std::string()> m_StorageFolder;                                             // ends in a separator
        std::function<void(const std::string& message, const std::string& stack)> m_Report;       // usage reports
        std::function<void(const std::string& message)> m_ShowBox;                                // boot UI
        std::function<tessel::Script()> m_FindShowException;                                      // "Log.showexception"
    };
    inline static Above s_Above;

    static void Reset(); // for the next start in the same process
};
