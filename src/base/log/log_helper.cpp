/*
 * Feeds log lines to two sinks, the engine's log and a file. Each sink is a set of plain
 * functions, one per level from Trace to Fatal and one for exceptions, which Attach hangs into
 * LogHelper's lists or takes out again. A line runs from its list through the sink's Head, which
 * puts time, frame or thread, and level in front. Switching a sink on sets Head first and attaches
 * last, since another thread may log the moment the functions are listed.
 */
#include "src/base/log/log_helper.h"

#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/scene/time.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <mutex>
#include <stdexcept>
#include <unistd.h>

using tessel::DateTime;
using tessel::Format;

namespace BaseUtil {

int ThreadId()
{
    // Ids start at 1, which leaves 0 free to mean "no main thread yet" in MainThreadId.
    static std::atomic<int> s_Last{0};
    thread_local const int s_Id = ++s_Last;
    return s_Id;
}

std::string_view LogHelper::NameOf(Level level)
{
    // Indexed by the enum's value, so the order must be that of Level: Warning is 4 and gives
    // "Warning".
    constexpr std::string_view names[] = {"All",   "Trace", "Debug",     "Info", "Warning",
                                          "Error", "Fatal", "Exception", "None"};
    return names[static_cast<int>(level)];
}

namespace {

using Level = LogHelper::Level;

// The same function for every list, so that a sink can be taken out again.
template <Level L>
void Console(std::string_view text)
{
    constexpr auto kind = L == Level::Warning ? tessel::LogKind::Warning
                          : L >= Level::Error ? tessel::LogKind::Error
                                              : tessel::LogKind::Message;
    tessel::Log::Write(kind, LogHelper::ToConsole::Head(L).append(text));
}
void ConsoleException(const std::exception_ptr& error)
{
    tessel::Log::Write(tessel::LogKind::Exception, tessel::TextOf(error), tessel::TracebackOf(error));
}

class LogFile {
public:
    ~LogFile() { Close(); }
    void Open(const std::string& path)
    {
        // Appending: a file of this second may hold lines of a run that ended a moment ago.
        int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
        if (file < 0)
            throw std::runtime_error("cannot open the log file " + path + ": " + std::strerror(errno));
        std::lock_guard lock(m_Lock);
        m_File = file;
    }
    void Close()
    {
        std::lock_guard lock(m_Lock);
        if (m_File >= 0)
            ::close(std::exchange(m_File, -1));
    }
    void Write(std::string line)
    {
        line += '\n';
        // Held over the write itself, so that Close cannot take the descriptor away in between.
        // With no file open the line is dropped.
        std::unique_lock lock(m_Lock);
        if (m_File < 0 || ::write(m_File, line.data(), line.size()) == ssize_t(line.size()))
            return;
        // A full disk must not end the code that only wanted to log. One complaint, then silence.
        std::string reason = std::strerror(errno);
        ::close(std::exchange(m_File, -1));
        // Released before the complaint: the mutex is not recursive, and whatever answers the
        // complaint with a line of its own would come back here.
        lock.unlock();
        tessel::Log::Error("The log file is given up: " + reason);
    }

private:
    std::mutex m_Lock;
    int m_File = -1; // guarded by m_Lock
};
LogFile s_File;
std::string s_Folder;

template <Level L>
void File(std::string_view text)
{
    std::string line = LogHelper::ToFile::Head(L).append(text);
    // From Warning up the line also names its caller, when one is found; below that the lookup is
    // not made at all.
    if (const std::string caller = L >= Level::Warning ? tessel::Log::CallerFor(text) : ""; !caller.empty())
        line += "\n\tcalled by " + caller;
    s_File.Write(std::move(line));
}
void FileException(const std::exception_ptr& error)
{
    s_File.Write(LogHelper::ToFile::Head(Level::Exception) + tessel::TextOf(error) + "\n" + tessel::TracebackOf(error));
}

bool OnMainThread()
{
    int none = 0;
    // Swaps only while the id is still 0. If thread 3 logs first, 0 becomes 3; thread 4 then fails
    // the swap and is told false.
    LogHelper::MainThreadId.compare_exchange_strong(none, ThreadId());
    return LogHelper::MainThreadId == ThreadId();
}

std::string ConsoleHead(Level level)
{
    if (OnMainThread())
        return Format("<color=#FFFF00>[{0:HH:mm:ss.fff}]</color><color=#00FFFF>[{1}]</color> {2}\t| ", DateTime::Now(),
                      tessel::Time::Frame(), LogHelper::NameOf(level));
    return Format("<color=#FFFF00>[{0:HH:mm:ss.fff}]</color><color=#FF00FF><{1}></color> {2}\t| ", DateTime::Now(),
                  ThreadId(), LogHelper::NameOf(level));
}

std::string FileHead(Level level)
{
    return OnMainThread()
               ? Format("{0:HH:mm:ss.fff} {1} {2}\t| ", DateTime::Now(), tessel::Time::Frame(),
                        LogHelper::NameOf(level))
               : Format("{0:HH:mm:ss.fff} <{1}> {2}\t| ", DateTime::Now(), ThreadId(), LogHelper::NameOf(level));
}

void Attach(bool on, void (*const (&text)[6])(std::string_view), void (*exception)(const std::exception_ptr&))
{
    // Same order as kConsole and kFile, which are matched by index: a swapped pair would send
    // lines out under the wrong level.
    LogHelper::Sinks* lists[] = {&LogHelper::LogTrace,   &LogHelper::LogDebug, &LogHelper::LogInfo,
                                 &LogHelper::LogWarning, &LogHelper::LogError, &LogHelper::LogFatal};
    for (int i = 0; i < 6; ++i)
        on ? lists[i]->Add(text[i]) : void(lists[i]->Remove(text[i]));
    on ? LogHelper::LogException.Add(exception) : void(LogHelper::LogException.Remove(exception));
}

constexpr void (*kConsole[])(std::string_view) = {Console<Level::Trace>, Console<Level::Debug>,
                                                  Console<Level::Info>,  Console<Level::Warning>,
                                                  Console<Level::Error>, Console<Level::Fatal>};
constexpr void (*kFile[])(std::string_view) = {File<Level::Trace>,   File<Level::Debug>, File<Level::Info>,
                                               File<Level::Warning>, File<Level::Error>, File<Level::Fatal>};
std::atomic<bool> s_Console = false; // sinks ask on their threads

} // namespace

void LogHelper::Exception(const std::exception_ptr& error)
{
    if (!EnableLevel(Level::Exception) || LogException.Empty())
        return;
    LogException(error);
    ConsoleException(error);
}

bool LogHelper::ToConsole::GetEnable()
{
    return s_Console;
}

void LogHelper::ToConsole::SetEnable(bool enable)
{
    if (!Head)
        Head = ConsoleHead;
    // Acts on a real change only. The lists accept duplicates, so attaching twice would write
    // every line twice, and one removal would leave a copy behind.
    if (s_Console.exchange(enable) != enable)
        Attach(enable, kConsole, ConsoleException);
}

std::string LogHelper::ToFile::GetPath()
{
    return s_Folder;
}

void LogHelper::ToFile::SetPath(const std::string& folder)
{
    if (!Head)
        Head = FileHead;
    if (folder == s_Folder)
        return;
    // The folder is forgotten before anything can throw, so after a failure GetPath is empty and
    // the same folder can be tried again. Sinks leave before the file closes; a call still running
    // on an old list finds no descriptor rather than a closed one.
    if (!std::exchange(s_Folder, "").empty()) {
        Attach(false, kFile, FileException);
        s_File.Close();
    }
    if (folder.empty())
        return;
    std::string reason;
    if (!tessel::Files::MakeFolder(folder, &reason))
        throw std::runtime_error(reason);
    s_File.Open(Format("{0}/{1:yyyyMMdd_HHmmss}.log", folder, DateTime::Now()));
    // Reached only once the file is open, so a failed attempt is not remembered as the current
    // folder.
    s_Folder = folder;
    Attach(true, kFile, FileException);
}

} // namespace BaseUtil
