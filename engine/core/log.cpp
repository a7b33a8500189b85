/*
 * Prints log entries and hands them to handlers on the main thread. Write prints at once on the
 * calling thread; then it fires the entry if that is the main thread, or queues it under s_Lock
 * until FirePending. Once filters repeated texts before they reach Write.
 */
#include "engine/core/log.h"

#include "engine/core/main_thread.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <set>
#include <vector>

namespace tessel {

namespace {
std::mutex s_Lock;
std::vector<LogEntry> s_Waiting; // of other threads, guarded by s_Lock
std::atomic<bool> s_AnyWaiting{false};
// Neither atomic nor locked, so Fire must run on the main thread, and with it FirePending.
bool s_Firing = false;
std::set<std::string> s_Told; // guarded by s_Lock

void Print(const LogEntry& entry)
{
    if (!Log::s_Print)
        return;
    // Indexed by LogKind, so the order has to match the enum.
    const char* heads[] = {"", "warning: ", "error: ", "exception: "};
    const bool isFault = entry.m_Kind == LogKind::Warning || entry.m_Kind == LogKind::Error;
    std::string line = heads[static_cast<int>(entry.m_Kind)];
    line += (isFault ? Log::WithCaller(entry.m_Text) : entry.m_Text) + '\n';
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
        // Caught per handler, so the others still get the entry and s_Firing is reset.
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
    // Has to run inside a catch block: outside one there is no current exception and the text is
    // empty.
    std::string stack = TracebackOf(std::current_exception());
    Write(LogKind::Exception, TextOf(std::current_exception()), (stack.empty() ? "" : stack + "\n") + "in " + where);
}

void Log::Once(LogKind kind, std::string text, const std::function<std::string()>& hint)
{
    constexpr size_t kMostTold = 10'000; // texts may hold numbers that never come back
    std::string told = WithCaller(text);
    {
        std::lock_guard lock(s_Lock);
        // One that comes back without its line, as out of a tail call, is told already.
        const bool isNew = s_Told.insert(text).second;
        if (s_Told.size() >= kMostTold || !(told == text ? isNew : s_Told.insert(std::move(told)).second))
            return;
    }
    // Outside the lock, because Write takes s_Lock itself on other threads and std::mutex cannot
    // be locked twice.
    Write(kind, hint ? text + hint() : std::move(text));
}

void Log::ForgetTold()
{
    std::lock_guard lock(s_Lock);
    s_Told.clear();
}

std::string Log::CallerFor(std::string_view text)
{
    const std::string caller = s_FindCaller && MainThread::IsCurrent() ? s_FindCaller() : "";
    // An empty caller is found in any text, so it comes back as empty too.
    return text.find(caller) == std::string_view::npos ? caller : "";
}

std::string Log::WithCaller(const std::string& text)
{
    const std::string caller = CallerFor(text);
    return caller.empty() ? text : text + " (" + caller + ")";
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
    // Fired without the lock, since a handler may call Once, which takes it.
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
