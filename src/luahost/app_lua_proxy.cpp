#include "src/luahost/app_lua_proxy.h"

#include "src/luahost/luahost_above.h"
#include "src/luahost/script_manager.h"

#include <stdexcept>

using tessel::Script, tessel::ScriptKind;

namespace {

template <void (ScriptManager::*Register)(Script)>
void To(Script handler)
{
    if (handler && handler->Kind() != ScriptKind::Function) // said here, not in every frame
        throw std::invalid_argument("a handler is a function");
    if (ScriptManager::HasInstance())
        (ScriptManager::Instance()->*Register)(std::move(handler));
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
        .Static("OnUpdate", &To<&ScriptManager::RegisterUpdate>)
        .Static("OnLateUpdate", &To<&ScriptManager::RegisterLateUpdate>)
        .Static("OnFixedUpdate", &To<&ScriptManager::RegisterFixedUpdate>)
        .Static("OnPause", &To<&ScriptManager::RegisterPause>)
        .Static("OnFocus", &To<&ScriptManager::RegisterFocus>)
        .Static("OnQuit", &To<&ScriptManager::RegisterQuit>)
        .Static("OnLuaDestroy", &To<&ScriptManager::RegisterLuaDestroy>)
        .Static("OnMonitor", &To<&ScriptManager::RegisterMonitor>)
        .Static("OnPinchIn", &AppLuaProxy::OnPinchIn)
        .Static("OnPinchOut", &AppLuaProxy::OnPinchOut);
}
