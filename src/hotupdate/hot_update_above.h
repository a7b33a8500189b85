// What the hot update asks of the login, which lies above it. Each may be none.
#pragma once
#include "src/base/events/event_manager.h"

#include <functional>
#include <optional>
#include <string>

struct HotUpdateAbove {
    struct Server {
        std::string m_Host;
        uint16_t m_Port;
    };
    std::function<std::optional<Server>()> m_SelectedZone; // that the player chose before the hot update

    int32_t m_LoginEventId = 0;                                 // of LoginEventArgs on the EventManager
    std::function<bool(const BaseEventArgs&)> m_ClosesLaunchUI; // the one that asks the launch screen to go
};
inline HotUpdateAbove g_HotUpdateAbove;
