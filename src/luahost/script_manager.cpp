#include "src/luahost/script_manager.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/data/text.h"
#include "src/base/log/progress_line.h"
#include "src/luahost/lua_debug.h"
#include "src/luahost/lua_message_codec.h"
#include "src/luahost/lua_script_loader.h"
#include "src/resource/resource_loader.h"
#include "src/resource/resource_manager.h"

using namespace tessel;

namespace {

// Closes the machine at the end of a scope, also when its last script fails: nobody may take it for a running one.
struct Ending {
    ~Ending() { m_Lua.reset(); }
    std::unique_ptr<LuaState>& m_Lua;
};

} // namespace

void ScriptManager::SetRoot(Transform* root)
{
    m_Root = root;
    CacheHelper::s_Parent = root; // the resource system lies below, and cannot ask
}

void ScriptManager::CreateLuaState(bool needReload)
{
    if (!m_LuaState) {
        LogWrapper::LogDebug("ScriptManager 第一次启动");
    } else if (!needReload) {
        LogWrapper::LogDebug("ScriptManager 不是第一次启动，但是没有任何更新所以不需要重启lua");
        return;
    } else {
        LogWrapper::LogDebug("ScriptManager 重启lua");
        DestroyLuaState();
        ResRequest::DisposeDropped(); // or the new scripts would get the old files that it still had open
    }
    try {
        CreateLuaState();
    } catch (...) {
        m_LuaState.reset(); // a half-built one must not pass for a running game
        throw;
    }
}

void ScriptManager::CreateLuaState()
{
    LogWrapper::LogDebug("ScriptManager.CreateLuaState");
    const int64_t start = Clock::Nanoseconds();
    m_LuaState = std::make_unique<LuaState>();
    LuaMessageCodec::Install(*m_LuaState);
    LuaScriptLoader::OpenLibs(*m_LuaState);
    LogWrapper::LogProf(
        [&] { return "[loading] Init lua state cost: " + NumberText(float(Clock::Nanoseconds() - start) / 1e9f); });

    LogWrapper::LogProf("[loading] LuaState start");
    m_LuaState->ExportAll();
    LogWrapper::LogProf("[loading] LuaState end");
    m_LuaState->Run("print('The scripts of Nalvora, from ' .. tostring(Vector3.New()))", "=start");

    ResourceManager::Instance()->LoadLods(*m_LuaState);
    RunLaunchScript();
    m_callLua = std::make_unique<CallLuaWrapper>(*m_LuaState);
    if (ResourceConfig::s_SpeedStatistics) {
        auto seconds = [](int64_t milliseconds) { return NumberText(float(milliseconds) / 1000) + "s"; };
        LogWrapper::LogProf([&] { return "load lua files cost " + seconds(LuaScriptLoader::LoadLuaTimes()); });
        LogWrapper::LogProf([&] { return "decode lua files cost " + seconds(LuaScriptLoader::DecodeLuaTimes()); });
    }
}

/// @calls require "launch": the first script of every new machine; it brings the others.
void ScriptManager::RunLaunchScript()
{
    std::string file;
    auto bytes = LuaScriptLoader::LoadLua("launch", file);
    if (!bytes)
        throw ScriptError(LuaScriptLoader::CannotOpen("launch"), "");
    m_LuaState->Run(*bytes, file);
}

void ScriptManager::DestroyLuaState()
{
    ProgressLine::Log("ScriptManager.DestroyLuaState");
    if (!m_LuaState)
        return;
    try {
        Call(m_OnLuaDestroy);
    } catch (...) { // the new scripts come all the same
        Log::CurrentException("OnLuaDestroy");
    }
    m_LuaState.reset();
}

void ScriptManager::Dispose()
{
    if (IsDisposed())
        return;
    ASingleton::Dispose();
    Ending ending{m_LuaState};
    DetachProfiler();
}

void ScriptManager::Update(float e, float unscaledE, float timeMS, float unscaledTimeMS)
{
    if (!IsThere(m_Update))
        return;
    Call(m_Update, e, unscaledE, timeMS, unscaledTimeMS);
    if (m_LuaState)
        m_LuaState->Collect();
}

/// @calls require "Profiler" -> {start = function, stop = function}: by hand, while debugging.
void ScriptManager::AttachProfiler()
{
    if (IsThere(m_profiler) || !m_LuaState)
        return;
    if (const Script require = m_LuaState->Global("require").To<Script>())
        m_profiler = require->Invoke<Script>("Profiler");
    if (m_profiler)
        m_profiler->InvokeMethod("start");
}

void ScriptManager::DetachProfiler()
{
    if (auto profiler = std::exchange(m_profiler, nullptr); IsThere(profiler)) {
        profiler->InvokeMethod("stop");
        LuaProfiler::Clear();
    }
}

tessel::Script ScriptManager::GetFunction(const std::string& name)
{
    tessel::LuaState* lua = HasInstance() ? Instance()->GetLuaState() : nullptr;
    return lua ? CallLuaWrapper::Find(*lua, name) : nullptr;
}

/// @calls Log.showexception(text, folder): of every exception that reaches the log, whoever raised it.
tessel::Script ScriptManager::FindShowException()
{
    return GetFunction("Log.showexception");
}
