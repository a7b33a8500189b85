// The log everybody calls, scripts too.
//
//   LogWrapper::LogInfo("[res] started");                                  // dropped after one comparison when off
//   LogWrapper::LogDebug([&] { return "[res] loaded " + name; });          // the text is built only when it is written
//   LogWrapper::LogInfo("thread:", id, ",", main);                         // the same for a list of values
#pragma once
#include "engine/core/value.h"
#include "src/base/log/log_helper.h"

#include <atomic>

struct LogWrapper {
    using Level = BaseUtil::LogHelper::Level;

#define NALVORA_LOG_LEVEL(name)                                                                                        \
    template <class... A>                                                                                              \
    static void Log##name(const A&... message)                                                                         \
    {                                                                                                                  \
        if constexpr (IsText<A...>())                                                                                  \
            BaseUtil::LogHelper::name(message...);                                                                     \
        else                                                                                                           \
            BaseUtil::LogHelper::name([&] { return Args2Str({tessel::Value(message)...}); });                          \
    }
    NALVORA_LOG_LEVEL(Trace)
    NALVORA_LOG_LEVEL(Debug)
    NALVORA_LOG_LEVEL(Info)
    NALVORA_LOG_LEVEL(Warning)
    NALVORA_LOG_LEVEL(Error)
    NALVORA_LOG_LEVEL(Fatal)
#undef NALVORA_LOG_LEVEL

    static std::string Args2Str(const tessel::List& arguments); // each after one blank

    static void SetLevel(Level level)
    {
        BaseUtil::LogHelper::LogLevel = level;
    }
    static bool SetLevel(const std::string& name); // "debug"; false: no such name, nothing changed
    static std::string GetLevel();
    static bool SetPath(const std::string& folder); // true when the file sink is in this folder now
    static std::string GetPath()
    {
        return BaseUtil::LogHelper::ToFile::GetPath();
    }
    static void SetConsole(bool on)
    {
        BaseUtil::LogHelper::ToConsole::SetEnable(on);
    }
    static bool GetConsole()
    {
        return BaseUtil::LogHelper::ToConsole::GetEnable();
    }

    // Channels with a name, switched on one by one, from any thread. "assert", "exception" and "profile" are those of
    // LogAssert, LogException and LogProf.
    static bool SetKey(const std::string& key, bool on); // false when it is in that state already
    static bool GetKey(const std::string& key);
    static void ResetKeys();

    template <class M>
    static void LogAssert(bool condition, const M& message)
    {
        if (!condition && s_EnableAssert)
            BaseUtil::LogHelper::Fatal([&] { return "[Assert] " + TextOf(message) + "\n"; });
    }
    static void LogException(const std::exception_ptr& error)
    {
        if (s_EnableException)
            BaseUtil::LogHelper::Exception(error);
    }
    // Passes no level test: a switched-on key writes even at level None, as long as an Info sink is there.
    template <class M>
    static void LogKey(const std::string& key, const M& message)
    {
        if (GetKey(key) && !BaseUtil::LogHelper::LogInfo.Empty())
            BaseUtil::LogHelper::LogInfo(std::string_view("[" + key + "] " + TextOf(message)));
    }
    template <class M>
    static void LogProf(const M& message)
    {
        if (s_EnableProfile)
            BaseUtil::LogHelper::Info([&] { return "[Profile] " + TextOf(message); });
    }

private:
    template <class... A>
    static constexpr bool IsText() // one text, or a function that builds it
    {
        return sizeof...(A) == 1 && ((std::is_convertible_v<A, std::string_view> || std::invocable<const A&>)&&...);
    }
    template <class M>
    static std::string TextOf(const M& message)
    {
        if constexpr (std::invocable<const M&>)
            return std::string(message());
        else
            return std::string(message);
    }

    // Follow their keys.
    inline static std::atomic<bool> s_EnableAssert{false}, s_EnableException{false}, s_EnableProfile{false};
};

void DescribeLog();
