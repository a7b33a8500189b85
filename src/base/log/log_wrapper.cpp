/*
 * Joins the log to level names, keys and scripts. The keys behind LogAssert, LogException and
 * LogProf are mirrored in atomics that the inline calls test without a lock, while LogKey looks
 * its key up in the locked set. Script calls arrive with the script stack and pass on a function
 * that reads the message from it, so no message is converted when it is dropped. DescribeLog
 * registers these entry points under the names scripts use.
 */
#include "src/base/log/log_wrapper.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "src/base/log/script_line.h"

#include <algorithm>
#include <mutex>
#include <set>

using BaseUtil::LogHelper;

namespace {
std::mutex s_KeysLock;
std::set<std::string> s_Keys; // switched on; guarded by s_KeysLock

// In the order of Level, as an index here is cast to a level and back: "info" is 3.
constexpr const char* kLevels[] = {"all", "trace", "debug", "info", "warning", "error", "fatal", "exception", "none"};

// Text goes out without quotes and truth values with a capital letter; only what no case takes is
// left to JSON.
std::string TextForm(const tessel::Value& value)
{
    if (value.IsNone())
        return "<null>";
    if (auto* text = value.As<std::string>())
        return *text;
    if (auto* truth = value.As<bool>())
        return *truth ? "True" : "False";
    if (auto* number = value.As<double>())
        return tessel::NumberText(*number);
    if (auto* object = value.As<tessel::Ref<tessel::Object>>())
        return (*object)->GetName() + " (" + tessel::ClassName(typeid(**object)) + ")";
    return tessel::Json::Write(value);
}
} // namespace

std::string LogWrapper::Args2Str(const tessel::List& arguments)
{
    std::string text;
    for (const tessel::Value& argument : arguments)
        text += " " + TextForm(argument);
    return text;
}

bool LogWrapper::SetLevel(const std::string& name)
{
    auto* found = std::find(std::begin(kLevels), std::end(kLevels), name);
    if (found == std::end(kLevels))
        return false;
    SetLevel(static_cast<Level>(found - kLevels));
    return true;
}

std::string LogWrapper::GetLevel()
{
    const auto level = static_cast<size_t>(LogHelper::LogLevel.load());
    // A number cast to Level may lie outside the table; it has no name and gives "".
    return level < std::size(kLevels) ? kLevels[level] : "";
}

bool LogWrapper::SetPath(const std::string& folder)
{
    try {
        LogHelper::ToFile::SetPath(folder);
    } catch (...) {
        // Reported, not thrown: the caller goes on without a log file and learns of it from the
        // result.
        tessel::Log::CurrentException("opening the log file");
    }
    // False for an empty folder even when closing went well, as there is no file sink then.
    return !folder.empty() && GetPath() == folder;
}

bool LogWrapper::SetKey(const std::string& key, bool on)
{
    std::lock_guard lock(s_KeysLock);
    // insert tells whether the key is new and erase how many went; without a change the flags are
    // right already.
    if (on ? !s_Keys.insert(key).second : s_Keys.erase(key) == 0)
        return false;
    // Derived from the set under the same lock, so two threads switching keys cannot leave a flag
    // that contradicts it.
    s_EnableAssert = s_Keys.contains("assert");
    s_EnableException = s_Keys.contains("exception");
    s_EnableProfile = s_Keys.contains("profile");
    return true;
}

bool LogWrapper::GetKey(const std::string& key)
{
    std::lock_guard lock(s_KeysLock);
    return s_Keys.contains(key);
}

void LogWrapper::ResetKeys()
{
    std::lock_guard lock(s_KeysLock);
    s_Keys.clear();
    s_EnableAssert = s_EnableException = s_EnableProfile = false;
}

namespace {

// `first` skips what the caller reads itself: it is 1 for LogAssert and LogKey, whose message
// starts after the condition or the key.
tessel::List ArgumentsFrom(tessel::Stack& stack, int first)
{
    tessel::List arguments;
    for (int i = first; i < stack.m_Count; ++i)
        arguments.push_back(stack.m_Do->ToValue(stack, i));
    return arguments;
}

// Scripts hand over one text, a function that builds it, or any other list of values.
std::string MessageFrom(tessel::Stack& stack, int first)
{
    const tessel::List arguments = ArgumentsFrom(stack, first);
    if (auto* text = arguments.size() == 1 ? arguments[0].As<std::string>() : nullptr)
        return *text;
    // A lone function is run only here, when the message has already passed; a lone value of
    // another kind falls through to the list form and gets its leading blank.
    if (auto* script = arguments.size() == 1 ? arguments[0].As<tessel::Script>() : nullptr;
        script && (*script)->Kind() == tessel::ScriptKind::Function)
        return (*script)->Invoke<std::string>();
    return LogWrapper::Args2Str(arguments);
}

template <LogHelper::Level L, const LogHelper::Sinks& S>
int ScriptLog(tessel::Stack& stack)
{
    // Has a name so that it lasts until the return and spans the write; a temporary would end at
    // once.
    const ScriptLine writing;
    LogHelper::Write(L, S, [&] { return MessageFrom(stack, 0); });
    return 0;
}

int ScriptAssert(tessel::Stack& stack)
{
    LogWrapper::LogAssert(stack.m_Do->ToBool(stack, 0), [&] { return MessageFrom(stack, 1); });
    return 0;
}

int ScriptKey(tessel::Stack& stack)
{
    std::string key;
    // Without a readable key nothing is logged.
    if (tessel::Pass<std::string>::Read(stack, 0, key))
        LogWrapper::LogKey(key, [&] { return MessageFrom(stack, 1); });
    return 0;
}

int ScriptProfile(tessel::Stack& stack)
{
    LogWrapper::LogProf([&] { return MessageFrom(stack, 0); });
    return 0;
}

void ScriptException(const std::string& error)
{
    LogWrapper::LogException(std::make_exception_ptr(std::runtime_error(error)));
}

int ScriptArguments(tessel::Stack& stack)
{
    tessel::PushResult(stack, LogWrapper::Args2Str(ArgumentsFrom(stack, 0)));
    return stack.m_Results;
}

} // namespace

void DescribeLog()
{
    using L = LogWrapper;
    using Level = L::Level;
    // A level added to the enum has to be added here, in kLevels and in the table of NameOf.
    tessel::Describe<Level>("BaseUtil.LogHelper.Level")
        .Constant("All", Level::All)
        .Constant("Trace", Level::Trace)
        .Constant("Debug", Level::Debug)
        .Constant("Info", Level::Info)
        .Constant("Warning", Level::Warning)
        .Constant("Error", Level::Error)
        .Constant("Fatal", Level::Fatal)
        .Constant("Exception", Level::Exception)
        .Constant("None", Level::None);
    // Raw entries read the stack themselves, since their arguments vary in number and kind.
    // SetLevel appears twice, for a name and for a level, and needs its types spelled out to
    // choose the overload.
    tessel::Describe<LogWrapper>("LogWrapper")
        .Raw("LogTrace", ScriptLog<Level::Trace, LogHelper::LogTrace>)
        .Raw("LogDebug", ScriptLog<Level::Debug, LogHelper::LogDebug>)
        .Raw("LogInfo", ScriptLog<Level::Info, LogHelper::LogInfo>)
        .Raw("LogWarning", ScriptLog<Level::Warning, LogHelper::LogWarning>)
        .Raw("LogError", ScriptLog<Level::Error, LogHelper::LogError>)
        .Raw("LogFatal", ScriptLog<Level::Fatal, LogHelper::LogFatal>)
        .Static<bool, const std::string&>("SetLevel", &L::SetLevel)
        .Static<void, Level>("SetLevel", &L::SetLevel)
        .Static("GetLevel", &L::GetLevel)
        .Static("SetPath", &L::SetPath)
        .Static(
            "GetPath", +[] { return L::GetPath().empty() ? std::nullopt : std::optional(L::GetPath()); })
        .Static("SetConsole", &L::SetConsole)
        .Static("GetConsole", &L::GetConsole)
        .Static("SetKey", &L::SetKey)
        .Static("GetKey", &L::GetKey)
        .Static("ResetKeys", &L::ResetKeys)
        .Raw("LogAssert", ScriptAssert)
        .Raw("LogKey", ScriptKey)
        .Raw("LogProf", ScriptProfile)
        .Static("LogException", ScriptException)
        .Raw("Args2Str", ScriptArguments);
}
