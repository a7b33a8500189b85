#include "src/luahost/app_lua_proxy.h"

#include "src/luahost/script_manager.h"

using tessel::Script;

namespace {

template <void (ScriptManager::*Register)(Script)>
void To(Script handler)
{
    if (ScriptManager::HasInstance())
        (ScriptManager::Instance()->*Register)(std::move(handler));
}

template <AppLuaProxy::BindPinch* Bind>
void ToInput(tessel::Delegate<void(float)> handler)
{
    if (*Bind)
        (*Bind)(std::move(handler));
}

} // namespace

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
        .Static("OnPinchIn", &ToInput<&AppLuaProxy::s_BindPinchIn>)
        .Static("OnPinchOut", &ToInput<&AppLuaProxy::s_BindPinchOut>);
}
