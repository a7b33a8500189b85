#include "src/luahost/register.h"

#include "src/base/debug_helper.h"
#include "src/luahost/app_lua_proxy.h"
#include "src/luahost/common_lua_helper.h"
#include "src/luahost/lua_behaviour_ex.h"
#include "src/luahost/lua_debug.h"
#include "src/luahost/script_manager.h"

void RegisterLuaHost()
{
    DescribeAppLuaProxy();
    DescribeCommonLuaHelper();
    DescribeLuaBehaviour();
    DescribeLuaBehaviourEx();
    DescribeLuaDebug();
    DebugHelper::s_Above.m_FindShowException = []() -> tessel::Script {
        tessel::LuaState* lua = ScriptManager::HasInstance() ? ScriptManager::Instance()->GetLuaState() : nullptr;
        return lua ? lua->Global("Log.showexception").To<tessel::Script>() : nullptr;
    };
}
