// The network's own log lines, with one switch for all of them. Each takes a text, or a function that builds it and
// runs only when the line is written.
#pragma once
#include "src/base/log_wrapper.h"

struct LogNet {
    inline static std::atomic<bool> enable_net_log_debug = true; // game-configuration key "NetDebugLog"

#define NALVORA_NET_LOG_LEVEL(name)                                                                                    \
    template <class M>                                                                                                 \
    static void name(const M& message)                                                                                 \
    {                                                                                                                  \
        if (enable_net_log_debug)                                                                                      \
            LogWrapper::Log##name(message);                                                                            \
    }
    NALVORA_NET_LOG_LEVEL(Trace)
    NALVORA_NET_LOG_LEVEL(Debug)
    NALVORA_NET_LOG_LEVEL(Info)
    NALVORA_NET_LOG_LEVEL(Warning)
    NALVORA_NET_LOG_LEVEL(Error)
    NALVORA_NET_LOG_LEVEL(Fatal)
#undef NALVORA_NET_LOG_LEVEL

    // Only logs; the caller goes on.
    template <class M = std::string_view>
    static void Assert(bool condition, const M& message = {})
    {
        if (enable_net_log_debug)
            LogWrapper::LogAssert(condition, message);
    }
};
