#include "engine/core/log.h"

#include "engine/core/main_thread.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <vector>

namespace tessel {

namespace {
std::mutex s_Lock;
std::vector<LogEntry> s_Waiting; // of other threads, guarded by s_Lock
std::atomic<bool> s_AnyWaiting{false};
bool s_Firing = false;

void Print(const LogEntry& entry)
{
    if (!Log::s_Print)
        return;
    const char* heads[] = {"", "warning: ", "error: ", "exception: "};
    std::string line = heads[static_cast<int>(entry.m_Kind)] + entry.m_Text + '\n';
    if (!entry.m_Stack.empty())
        line += entry.m_Stack + '\n';
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void Fire(const LogEntry& entry)
{
    if (s_Firing)
        return;
    s_Firing = true;
    Log::s_OnEntry.Each([&](const auto& handler) {
        try {
            handler(entry);
        } catch (...) {
            Print({LogKind::Exception, "in a log handler: " + TextOf(std::current_exception()), ""});
        }
    });
    s_Firing = false;
}
} // namespace

void Log::Write(LogKind kind, std::string text, std::string stack)
{
    LogEntry entry{kind, std::move(text), std::move(stack)};
    Print(entry);
    if (MainThread::IsCurrent())
        return Fire(entry);
    std::lock_guard lock(s_Lock);
    s_Waiting.push_back(std::move(entry));
    s_AnyWaiting = true;
}

void Log::CurrentException(const std::string& where)
{
    std::string stack = TracebackOf(std::current_exception());
    Write(LogKind::Exception, TextOf(std::current_exception()), (stack.empty() ? "" : stack + "\n") + "in " + where);
}

void Log::FirePending()
{
    if (!s_AnyWaiting)
        return;
    std::vector<LogEntry> now;
    {
        std::lock_guard lock(s_Lock);
        now.swap(s_Waiting);
        s_AnyWaiting = false;
    }
    for (auto& entry : now)
        Fire(entry);
}

std::string TextOf(const std::exception_ptr& error)
{
    try {
        if (error)
            std::rethrow_exception(error);
        return "";
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "unknown error";
    }
}

std::string TracebackOf(const std::exception_ptr& error)
{
    try {
        if (error)
            std::rethrow_exception(error);
    } catch (const TracedError& e) {
        return e.m_Traceback;
    } catch (...) {
    }
    return "";
}

} // namespace tessel
