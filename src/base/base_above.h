// What the log asks of the folders above it. Each may be none.
#pragma once
#include "engine/core/value.h"

#include <functional>
#include <string>

struct BaseAbove {
    std::function<std::string()> m_StorageFolder; // ends in a separator

    // Where exceptions are told: usage reports, the boot UI, and "Log.showexception" of the scripts.
    std::function<void(const std::string& message, const std::string& stack)> m_Report;
    std::function<void(const std::string& message)> m_ShowBox;
    std::function<tessel::Script()> m_FindShowException;
};
inline BaseAbove g_BaseAbove;
