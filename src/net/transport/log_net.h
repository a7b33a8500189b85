// The network's own log lines, with one switch for all of them. Each takes a text, a function that builds it, or a
// pattern with its arguments, which are turned to text only when the line is written:
//
//   LogNet::Trace("{0}.Connect reason {1}", *this, reason);      // objects by their ToString()
//
// A peer must not fill the log. Of each line that it causes as a warning or an error, a connection writes ten and then
// only the hundredth, the thousandth and so on; of every other one a hundred a second:
//
//   const LogNet::Scope lines(m_Lines);                          // m_Lines: the connection's LogNet::Few
//   LogNet::Warning("{0} sends nonsense", *this);                // … "100 of these so far"
#pragma once
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"

#include <map>

struct LogNet {
    inline static std::atomic<bool> enable_net_log_debug = true; // game-configuration key "NetDebugLog"

    class Few {
    private:
        friend struct LogNet;
        struct Lines {
            uint64_t m_Count = 0;
            int64_t m_Second = 0; // in which they were counted, unless they are faults
        };
        std::map<const void*, Lines> m_Lines; // by their text
    };
    class Scope { // for the lines of this thread; an inner one takes the place of an outer one
    public:
        explicit Scope(Few& lines) : m_Outer(std::exchange(s_Few, &lines)) {}
        ~Scope() { s_Few = m_Outer; }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Few* const m_Outer;
    };

#define NALVORA_NET_LOG_LEVEL(name)                                                                                    \
    template <class M, class... A>                                                                                     \
    static void name(const M& message, const A&... arguments)                                                          \
    {                                                                                                                  \
        constexpr auto level = LogWrapper::Level::name;                                                                \
        if (!enable_net_log_debug || !BaseUtil::LogHelper::EnableLevel(level) ||                                       \
            BaseUtil::LogHelper::Log##name.Empty())                                                                    \
            return;                                                                                                    \
        if (const uint64_t count = s_Few ? Count(KindOf(message), level >= LogWrapper::Level::Warning) : 1)            \
            LogWrapper::Log##name([&] { return Build(message, arguments...) + SoFar(count); });                        \
    }
    NALVORA_NET_LOG_LEVEL(Trace)
    NALVORA_NET_LOG_LEVEL(Debug)
    NALVORA_NET_LOG_LEVEL(Info)
    NALVORA_NET_LOG_LEVEL(Warning)
    NALVORA_NET_LOG_LEVEL(Error)
    NALVORA_NET_LOG_LEVEL(Fatal)
#undef NALVORA_NET_LOG_LEVEL

    // The exception that is being handled, of a script's handler perhaps. `what`: a literal.
    static void CurrentException(const std::string& whose, const char* what);

    // Only logs; the caller goes on.
    template <class M = std::string_view>
    static void Assert(bool condition, const M& message = {})
    {
        if (enable_net_log_debug)
            LogWrapper::LogAssert(condition, message);
    }

private:
    static uint64_t Count(const void* kind, bool isFault); // so far; 0: leave it out
    static std::string SoFar(uint64_t count);

    inline static thread_local Few* s_Few = nullptr;
    template <class M>
    inline static const char s_Builder = 0; // its address stands for a function that builds a text
    template <class M>
    static const void* KindOf(const M& message)
    {
        if constexpr (std::is_array_v<M>)
            return message;
        else
            return &s_Builder<M>;
    }

    template <class M, class... A>
    static std::string Build(const M& message, const A&... arguments)
    {
        if constexpr (std::invocable<const M&>)
            return std::string(message());
        else if constexpr (sizeof...(A) == 0)
            return std::string(message);
        else
            return tessel::Format(message, TextOf(arguments)...);
    }
    template <class T>
    static decltype(auto) TextOf(const T& value)
    {
        if constexpr (requires { value.ToString(); })
            return value.ToString();
        else
            return static_cast<const T&>(value);
    }
};
