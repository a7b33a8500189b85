#include "src/luahost/app_lua_proxy.h"

#include "src/luahost/luahost_above.h"
#include "src/luahost/script_manager.h"

namespace {

template <void (ScriptManager::*Register)(tessel::Script), class... A>
void To(tessel::Delegate<void(A...)> handler)
{
    // The client passes what it likes; `A` tells the author of a handler what comes.
    auto* given = dynamic_cast<const tessel::ScriptTarget<void, A...>*>(handler.GetTarget().get());
    if (given && ScriptManager::HasInstance())
        (ScriptManager::Instance()->*Register)(given->m_Script);
}

} // namespace

void AppLuaProxy::OnPinchIn(tessel::Delegate<void(float)> handler)
{
    if (g_LuaHostAbove.m_BindPinchIn)
        g_LuaHostAbove.m_BindPinchIn(std::move(handler));
}

void AppLuaProxy::OnPinchOut(tessel::Delegate<void(float)> handler)
{
    if (g_LuaHostAbove.m_BindPinchOut)
        g_LuaHostAbove.m_BindPinchOut(std::move(handler));
}

void DescribeAppLuaProxy()
{
    tessel::Describe<AppLuaProxy>("AppLuaProxy")
        .New<>()
        // Every frame: its length, the same unscaled, the time since the start, the same unscaled. All in milliseconds.
        .Static("OnUpdate", &To<&ScriptManager::RegisterUpdate, float, float, float, float>)
        .Static("OnLateUpdate", &To<&ScriptManager::RegisterLateUpdate>) // after the components' frame callbacks
        .Static("OnFixedUpdate", &To<&ScriptManager::RegisterFixedUpdate, float>) // the step's length, in milliseconds
        // True: into the background. After 25 s of sleep a call made here may end with ConnectClosed: make it again.
        .Static("OnPause", &To<&ScriptManager::RegisterPause, bool>)
        .Static("OnFocus", &To<&ScriptManager::RegisterFocus, bool>)
        .Static("OnQuit", &To<&ScriptManager::RegisterQuit>)
        .Static("OnLuaDestroy", &To<&ScriptManager::RegisterLuaDestroy>) // before a new machine with newer scripts
        .Static("OnMonitor", &To<&ScriptManager::RegisterMonitor>)       // the monitor button of ShowFPS
        .Static("OnPinchIn", &AppLuaProxy::OnPinchIn)                    // two fingers come closer by so many pixels
        .Static("OnPinchOut", &AppLuaProxy::OnPinchOut);
}
