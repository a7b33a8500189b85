// The bottom of the client's log: a level, and for each level a list of sinks. Everybody else logs through LogWrapper.
//
// Any thread may log, also while the main thread changes the level and the sinks.
#pragma once
#include "src/base/log/log_sinks.h"

#include <atomic>
#include <concepts>
#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace BaseUtil {

int ThreadId(); // a small number that stays with the thread

struct LogHelper {
    enum class Level { All, Trace, Debug, Info, Warning, Error, Fatal, Exception, None };
    static std::string_view NameOf(Level level); // "Debug"

    using Sinks = LogSinks<std::string_view>;
    inline static Sinks LogTrace, LogDebug, LogInfo, LogWarning, LogError, LogFatal;
    inline static LogSinks<const std::exception_ptr&> LogException;

    inline static std::atomic<Level> LogLevel{Level::All};
    inline static std::atomic<int> MainThreadId{0}; // its lines carry the frame number; 0: the first thread that logs

    static bool EnableLevel(Level level) { return level >= LogLevel.load(std::memory_order_relaxed); }

    // `message` is a text, or a function that builds one and is called only when the message passes.
    template <class M>
    static void Write(Level level, const Sinks& sinks, const M& message)
    {
        if (!EnableLevel(level) || sinks.Empty())
            return;
        if constexpr (std::invocable<const M&>)
            sinks(std::string_view(std::string(message())));
        else
            sinks(std::string_view(message));
    }
    template <class M>
    static void Trace(const M& message)
    {
        Write(Level::Trace, LogTrace, message);
    }
    template <class M>
    static void Debug(const M& message)
    {
        Write(Level::Debug, LogDebug, message);
    }
    template <class M>
    static void Info(const M& message)
    {
        Write(Level::Info, LogInfo, message);
    }
    template <class M>
    static void Warning(const M& message)
    {
        Write(Level::Warning, LogWarning, message);
    }
    template <class M>
    static void Error(const M& message)
    {
        Write(Level::Error, LogError, message);
    }
    template <class M>
    static void Fatal(const M& message)
    {
        Write(Level::Fatal, LogFatal, message);
    }
    // Also becomes an exception entry of the engine's log, where the exception hook sees it.
    static void Exception(const std::exception_ptr& error);

    // Writes to the engine's log.
    struct ToConsole {
        static bool GetEnable();
        static void SetEnable(bool enable);
        inline static std::function<std::string(Level)> Head; // set at first use; replaceable
    };
    // Writes to "<folder>/<date>_<time>.log". Every line is written at once, so that a crash loses nothing.
    struct ToFile {
        static std::string GetPath();
        // Empty closes the file. Throws when the folder or the file cannot be made; the sink is off then.
        static void SetPath(const std::string& folder);
        inline static std::function<std::string(Level)> Head;
    };
};

} // namespace BaseUtil
