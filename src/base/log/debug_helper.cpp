/*
 * Sets up the log and passes logged exceptions on to the layers above. InitLogWrapper needs a
 * valid level and a folder, and then hooks OnEntry into the engine's log. From there an exception
 * goes to the report, the message box and the scripts, through functions in g_BaseAbove that may
 * be unset. Reset undoes this, after which the log can be set up anew.
 */
#include "src/base/log/debug_helper.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "src/base/base_above.h"
#include "src/base/log/log_wrapper.h"

#include <filesystem>
#include <optional>

namespace {

using Level = LogWrapper::Level;
bool s_Inited = false, s_InHook = false;
tessel::Script s_ShowException; // dead, and looked up anew, once its machine is closed

// Tries the names first, in upper or lower case, then a number from 0 to that of None; other text
// gives nothing.
std::optional<Level> ParseLevel(const std::string& text)
{
    for (int level = 0; level <= static_cast<int>(Level::None); ++level)
        if (tessel::Lower(text) == tessel::Lower(BaseUtil::LogHelper::NameOf(static_cast<Level>(level))))
            return static_cast<Level>(level);
    const auto number = tessel::ToNumber<int>(text);
    return number && *number >= 0 && *number <= int(Level::None) ? std::optional(Level(*number)) : std::nullopt;
}

void CallScripts(const std::string& message, const std::string& stack)
{
    if (!s_ShowException || !s_ShowException->Alive())
        s_ShowException = g_BaseAbove.m_FindShowException ? g_BaseAbove.m_FindShowException() : nullptr;
    if (!s_ShowException) {
        LogWrapper::LogError(
            [&] { return "DebugHelper.ShowExceptionMsgBoxImp not find func, msg " + message + " " + stack; });
        return;
    }
    // With the error code, a working folder that cannot be read gives an empty text instead of an
    // exception.
    std::error_code ignored;
    s_ShowException->Invoke<void>(message + "\n" + stack, std::filesystem::current_path(ignored).string());
}

void OnEntry(const tessel::LogEntry& entry)
{
    if (entry.m_Kind != tessel::LogKind::Exception || s_InHook)
        return;
    s_InHook = true; // an error of the hook itself must not call it again
    // A guard for each step: if one throws, the next still run and s_InHook is cleared at the end.
    auto guarded = [](auto&& step) {
        try {
            step();
        } catch (...) {
            tessel::Log::CurrentException("reporting another exception");
        }
    };
    auto& above = g_BaseAbove;
    guarded([&] {
        if (above.m_Report)
            above.m_Report(entry.m_Text, entry.m_Stack);
    });
    // Level None silences the box and the scripts; the report above has been tried regardless.
    if (BaseUtil::LogHelper::LogLevel != Level::None) {
        guarded([&] {
            if (above.m_ShowBox)
                above.m_ShowBox(entry.m_Text);
        });
        guarded([&] { CallScripts(entry.m_Text, entry.m_Stack); });
    }
    s_InHook = false;
}

} // namespace

std::string DebugHelper::GetLocalLogFolder()
{
    const std::string storage = g_BaseAbove.m_StorageFolder ? g_BaseAbove.m_StorageFolder() : "";
    // No separator is added, so the storage folder must end with its own.
    return storage.empty() ? "" : storage + "logs/";
}

bool DebugHelper::HasInited()
{
    return s_Inited;
}

void DebugHelper::InitLogWrapper(const std::string& levelText)
{
    if (s_Inited) {
        LogWrapper::LogError("DebugHelper.InitLogWrapper had inited log, return");
        return;
    }
    LogWrapper::SetConsole(true); // until there is a file: without one the client must not fall silent
    const std::string folder = GetLocalLogFolder();
    const auto level = ParseLevel(levelText);
    if (!level)
        LogWrapper::LogWarning("\"" + levelText + "\" is no log level: the log stays on the console");
    // Leaves s_Inited unset, so a later call with a valid level and a folder can still succeed.
    if (folder.empty() || !level)
        return;
    s_Inited = true;
    LogWrapper::SetLevel(*level);
    // With None no path is set and the console goes quiet at once. Otherwise it goes quiet when
    // the path is accepted, and stays on when it is not.
    if (*level == Level::None || LogWrapper::SetPath(folder))
        LogWrapper::SetConsole(false);
    for (const char* key : {"assert", "exception", "profile"})
        LogWrapper::SetKey(key, true);
    tessel::Log::s_OnEntry.Add(OnEntry);
}

void DebugHelper::Reset()
{
    s_Inited = false;
    s_ShowException = nullptr;
    tessel::Log::s_OnEntry.Remove(OnEntry);
    LogWrapper::SetPath("");
    LogWrapper::ResetKeys();
    LogWrapper::SetLevel(Level::All);
}
