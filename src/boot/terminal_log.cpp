/*
 * Passes log lines on to the terminal through listeners on the sinks of LogHelper and, in the
 * second function, on the engine's log. Both functions only add listeners, so each is meant to be
 * called once, and one of them replaces the other. Lines arrive as views and are printed at once.
 */
#include "src/boot/terminal_log.h"

#include "engine/core/log.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/log/progress_line.h"
#include "src/base/log/script_line.h"

#include <cstdio>

void ShowLogInTerminal()
{
    using BaseUtil::LogHelper;
    // The level is kept as a bare pointer, which works because the callers below pass literals.
    auto show = [](LogHelper::Sinks& sinks, const char* level, bool isFault = false) {
        sinks.Add([level, isFault](std::string_view line) {
            if (!LogWrapper::GetConsole()) // else the engine's log has printed it
                std::fprintf(stderr, "%8.3f %-7s %s\n", tessel::Time::SinceStart(), level,
                             (isFault ? tessel::Log::WithCaller(std::string(line)) : std::string(line)).c_str());
        });
    };
    show(LogHelper::LogTrace, "trace");
    show(LogHelper::LogDebug, "debug");
    show(LogHelper::LogInfo, "info");
    show(LogHelper::LogWarning, "warning", true);
    show(LogHelper::LogError, "error", true);
    show(LogHelper::LogFatal, "fatal", true);
}

void ShowScriptsAndFaultsInTerminal()
{
    // The view need not end in a zero, so its length goes into the format. The flush shows each
    // line at once even when the output is a pipe.
    auto print = [](std::string_view line) {
        if (!ScriptLine::IsBeingWritten())
            return;
        std::printf("%6.1f s  > %.*s\n", tessel::Time::SinceStart(), int(line.size()), line.data());
        std::fflush(stdout);
    };
    for (auto* sinks : {&BaseUtil::LogHelper::LogTrace, &BaseUtil::LogHelper::LogDebug, &BaseUtil::LogHelper::LogInfo,
                        &BaseUtil::LogHelper::LogWarning})
        sinks->Add(print);
    // The listener below prints the entries instead; with the engine's own printing left on, they
    // would appear twice.
    tessel::Log::s_Print = false;
    tessel::Log::s_OnEntry.Add([](const tessel::LogEntry& entry) {
        const bool isException = entry.m_Kind == tessel::LogKind::Exception; // which has its place
        if (entry.m_Kind != tessel::LogKind::Message)
            std::fprintf(stderr, "%s\n", (isException ? entry.m_Text : tessel::Log::WithCaller(entry.m_Text)).c_str());
    });
    auto show = [](std::string_view line) {
        if (!ProgressLine::IsBeingWritten() && !LogWrapper::GetConsole()) // else it is an entry of the engine's log
            std::fprintf(stderr, "error: %s\n", tessel::Log::WithCaller(std::string(line)).c_str());
    };
    BaseUtil::LogHelper::LogError.Add(show);
    BaseUtil::LogHelper::LogFatal.Add(show);
}
