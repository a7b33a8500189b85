// The engine's own log, below the client's log facade. Any thread, before everything else.
#pragma once
#include "engine/core/delegate.h"

#include <exception>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace tessel {

enum class LogKind { Message, Warning, Error, Exception };

struct LogEntry {
    LogKind m_Kind;
    std::string m_Text;
    std::string m_Stack;
};

// An error that knows the calls that led to it, as script errors do.
struct TracedError : std::runtime_error {
    TracedError(const std::string& text, std::string traceback)
        : std::runtime_error(text), m_Traceback(std::move(traceback))
    {
    }
    std::string m_Traceback;
};

struct Log {
    static void Write(LogKind kind, std::string text, std::string stack = "");
    static void Error(std::string text) { Write(LogKind::Error, std::move(text)); }
    static void Warning(std::string text) { Write(LogKind::Warning, std::move(text)); }
    // The exception being handled, with what was being done: "OnFrame of ShopView on \"Shop\"".
    static void CurrentException(const std::string& where);
    // For a mistake that comes back in every frame: the same text from the same line of a script is told once. `hint`
    // ends the text, and is only asked for one that is told.
    static void Once(LogKind kind, std::string text, const std::function<std::string()>& hint = nullptr);
    static void ForgetTold(); // at the start of the engine

    // The line of the script that is calling the client now, "shop.lua:12", or empty. Who shows entries adds it to
    // those that do not say it themselves. Filled by the script folder.
    inline static std::string (*s_FindCaller)() = nullptr;
    static std::string CallerFor(std::string_view text);
    static std::string WithCaller(const std::string& text); // "there is no template \"Rwo\" (shop.lua:12)"

    // Every entry, on the main thread: its own at once, those of others in step 2 of a frame. An entry written inside a
    // handler is printed, not fired again.
    inline static Event<const LogEntry&> s_OnEntry;
    static void FirePending();

    // Entries also go to the standard error stream; on until somebody shows them another way.
    inline static bool s_Print = true;
};

std::string TextOf(const std::exception_ptr& error);
std::string TracebackOf(const std::exception_ptr& error); // empty when it has none

} // namespace tessel
