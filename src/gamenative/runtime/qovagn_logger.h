// The runtime's log, and its scripts': to the host's sink when there is one, else to the engine's log. Any thread.
#pragma once
#include <exception>
#include <functional>
#include <string>
#include <string_view>

struct QOVAGNLogger {
    enum class Level { Debug, Warning, Error };

    static void Log(const std::string& text, bool stackTrace = false);
    static void LogWarning(const std::string& text);
    static void LogError(const std::string& text, bool stackTrace = false);
    static void LogCurrentError(); // the exception being handled, with its traceback when it is a script's

    // The text with *** for the values of tokens, passwords and their like: in JSON, also in JSON inside a JSON
    // string, and behind "name=".
    static std::string Masked(std::string_view text);

    inline static std::function<void(Level, const std::string&)> LogAction; // set before the runtime starts
};
