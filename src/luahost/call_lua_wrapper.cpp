#include "src/luahost/call_lua_wrapper.h"

#include "src/base/log/log_wrapper.h"

#include <filesystem>

namespace {

bool IsThere(const tessel::Script& function, const char* message)
{
    if (function && function->Alive())
        return true;
    LogWrapper::LogError(message);
    return false;
}

} // namespace

tessel::Script CallLuaWrapper::Find(tessel::LuaState& lua, const std::string& name)
{
    auto function = lua.Global(name).To<tessel::Script>();
    if (!function || function->Kind() != tessel::ScriptKind::Function) {
        LogWrapper::LogDebug([&] { return "Lua function " + name + " not exists"; });
        return nullptr;
    }
    return function;
}

/// @calls G_ShowException(text, folder): an error that the player should see. The launch script defines all four of
/// these that begin with G_.
/// @calls G_StartLuaProfiler(), G_StopLuaProfiler(): while debugging, when somebody presses the space bar.
/// @calls G_GetNoticeData(noticeGroup, language, region, partition, extraJson) -> text: the game's notices, for native
/// code.
CallLuaWrapper::CallLuaWrapper(tessel::LuaState& lua)
    : m_showExceptionFunc(Find(lua, "G_ShowException")),
      m_StartLuaProfilerFunc(Find(lua, "G_StartLuaProfiler")),
      m_StopLuaProfilerFunc(Find(lua, "G_StopLuaProfiler")),
      m_GetNoticeDataFunc(Find(lua, "G_GetNoticeData"))
{
}

void CallLuaWrapper::ShowException(const std::string& msg)
{
    std::error_code ignored;
    if (IsThere(m_showExceptionFunc, "ShowException m_showExceptionFunc == null"))
        m_showExceptionFunc->Invoke<void>(msg, std::filesystem::current_path(ignored).string());
}

void CallLuaWrapper::StartLuaProfiler()
{
    if (IsThere(m_StartLuaProfilerFunc, " m_StartLuaProfilerFunc == null"))
        m_StartLuaProfilerFunc->Invoke<void>();
}

void CallLuaWrapper::StopLuaProfiler()
{
    if (IsThere(m_StopLuaProfilerFunc, " m_StopLuaProfilerFunc == null"))
        m_StopLuaProfilerFunc->Invoke<void>();
}

std::string CallLuaWrapper::GetNoticeData(const std::string& noticeGroup, const std::string& language, int32_t region,
                                          const std::string& partition, const std::string& extraJson)
{
    if (!IsThere(m_GetNoticeDataFunc, "GetNoticeData m_GetNoticeDataFunc == null"))
        return "";
    return m_GetNoticeDataFunc->Invoke<std::string>(noticeGroup, language, region, partition, extraJson);
}
