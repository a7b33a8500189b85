#include "src/luahost/app_lua_proxy.h"

#include "src/luahost/luahost_above.h"
#include "src/luahost/script_manager.h"

namespace {

// `A`: what the handler is called with, for whoever writes one.
template <void (ScriptManager::*Register)(tessel::Script), class... A>
void To(tessel::Delegate<void(A...)> handler)
{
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
        .Static("OnUpdate", &To<&ScriptManager::RegisterUpdate, float, float, float, float>)
        .Static("OnLateUpdate", &To<&ScriptManager::RegisterLateUpdate>)
        .Static("OnFixedUpdate", &To<&ScriptManager::RegisterFixedUpdate, float>)
        .Static("OnPause", &To<&ScriptManager::RegisterPause, bool>)
        .Static("OnFocus", &To<&ScriptManager::RegisterFocus, bool>)
        .Static("OnQuit", &To<&ScriptManager::RegisterQuit>)
        .Static("OnLuaDestroy", &To<&ScriptManager::RegisterLuaDestroy>)
        .Static("OnMonitor", &To<&ScriptManager::RegisterMonitor>)
        .Static("OnPinchIn", &AppLuaProxy::OnPinchIn)
        .Static("OnPinchOut", &AppLuaProxy::OnPinchOut);
}
