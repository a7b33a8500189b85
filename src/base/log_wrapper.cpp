/*
 * Sets the log's level, folder and switch keys from text while the program runs, and offers the
 * logger to scripts. A script's call at one of the six levels enters ScriptLog, which turns the
 * arguments on the script stack into one text and hands it to the C++ function of that level. The
 * settings are static, so a change made by a script holds for C++ callers too.
 */
#include "src/base/log_wrapper.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/json.h"
#include "engine/data/text.h"

#include <algorithm>

using BaseUtil::LogHelper;

namespace {
// A name's place is the number of its Level, which SetLevel and GetLevel rely on: "warning" stands
// at 4. The order must follow the enum.
constexpr const char* kLevels[] = {"all", "trace", "debug", "info", "warning", "error", "fatal", "exception", "none"};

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

// Puts a space before every value, the first included: the text a and a true give " a True".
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
    return level < std::size(kLevels) ? kLevels[level] : "";
}

bool LogWrapper::SetPath(const std::string& folder)
{
    try {
        LogHelper::ToFile::SetPath(folder);
    } catch (...) {
        tessel::Log::CurrentException("opening the log file");
    }
    // A failed opening is only logged, so success is judged by the path that is now set. An empty
    // folder is passed on too but gives false.
    return !folder.empty() && GetPath() == folder;
}

bool LogWrapper::SetKey(const std::string& key, bool on)
{
    // False means that nothing changed: the key was already on, or already off.
    if (on ? !s_EnableKeys.insert(key).second : s_EnableKeys.erase(key) == 0)
        return false;
    // These flags mirror three of the keys and must be refreshed after each change of the set.
    s_EnableAssert = GetKey("assert");
    s_EnableException = GetKey("exception");
    s_EnableProfile = GetKey("profile");
    return true;
}

void LogWrapper::ResetKeys()
{
    s_EnableKeys.clear();
    s_EnableAssert = s_EnableException = s_EnableProfile = false;
}

namespace {
// Scripts hand over one text, a function that builds it, or any other list of values.
template <void (*Text)(const std::string&), LogHelper::Level L>
int ScriptLog(tessel::Stack& stack)
{
    // Asked before anything is converted, so a function that builds its text is not even called
    // when the level is off.
    if (!LogHelper::EnableLevel(L))
        return 0;
    tessel::List arguments;
    for (int i = 0; i < stack.m_Count; ++i)
        arguments.push_back(stack.m_Do->ToValue(stack, i));
    // A single text goes out as it is, without the leading space of Args2Str.
    if (arguments.size() == 1 && arguments[0].As<std::string>())
        Text(*arguments[0].As<std::string>());
    else if (auto* script = arguments.size() == 1 ? arguments[0].As<tessel::Script>() : nullptr;
             script && (*script)->Kind() == tessel::ScriptKind::Function)
        Text((*script)->Invoke<std::string>());
    else
        Text(LogWrapper::Args2Str(arguments));
    return 0;
}
} // namespace

void DescribeLog()
{
    using L = LogWrapper;
    using Level = L::Level;
    // SetLevel has two overloads, so a signature is spelled out to pick each one.
    tessel::Describe<LogWrapper>("LogWrapper")
        .Raw("LogTrace", ScriptLog<L::LogTrace<std::string>, Level::Trace>)
        .Raw("LogDebug", ScriptLog<L::LogDebug<std::string>, Level::Debug>)
        .Raw("LogInfo", ScriptLog<L::LogInfo<std::string>, Level::Info>)
        .Raw("LogWarning", ScriptLog<L::LogWarning<std::string>, Level::Warning>)
        .Raw("LogError", ScriptLog<L::LogError<std::string>, Level::Error>)
        .Raw("LogFatal", ScriptLog<L::LogFatal<std::string>, Level::Fatal>)
        .Static<bool, const std::string&>("SetLevel", &L::SetLevel)
        .Static<void, Level>("SetLevel", &L::SetLevel)
        .Static("GetLevel", &L::GetLevel)
        .Static("SetPath", &L::SetPath)
        .Static("GetPath", &L::GetPath)
        .Static("SetConsole", &L::SetConsole)
        .Static("GetConsole", &L::GetConsole)
        .Static("SetKey", &L::SetKey)
        .Static("GetKey", &L::GetKey)
        .Static("ResetKeys", &L::ResetKeys)
        .Static("LogAssert", &L::LogAssert<std::string>)
        .Static("LogKey", &L::LogKey<std::string>)
        .Static("LogProf", &L::LogProf<std::string>);
}
