// What the SDK's services ask of the folders above them. Each may be none.
#pragma once
#include <functional>
#include <string>

struct SdkAbove {
    std::function<std::string()> m_ProgramVersion; // for the update component
};
inline SdkAbove g_SdkAbove;
