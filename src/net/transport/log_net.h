// The network's own log lines, with one switch for all of them. Each takes a text, a function that builds it, or a
// pattern with its arguments, which are turned to text only when the line is written:
//
//   LogNet::Trace("{0}.Connect reason {1}", *this, reason);      // objects by their ToString()
#pragma once
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"

struct LogNet {
    inline static std::atomic<bool> enable_net_log_debug = true; // game-configuration key "NetDebugLog"

#define NALVORA_NET_LOG_LEVEL(name)                                                                                    \
    template <class M, class... A>                                                                                     \
    static void name(const M& message, const A&... arguments)                                                          \
    {                                                                                                                  \
        if (!enable_net_log_debug)                                                                                     \
            return;                                                                                                    \
        if constexpr (sizeof...(A) == 0)                                                                               \
            LogWrapper::Log##name(message);                                                                            \
        else                                                                                                           \
            LogWrapper::Log##name([&] { return tessel::Format(message, TextOf(arguments)...); });                      \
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

private:
    template <class T>
    static decltype(auto) TextOf(const T& value)
    {
        if constexpr (requires { value.ToString(); })
            return value.ToString();
        else
            return static_cast<const T&>(value);
    }
};
