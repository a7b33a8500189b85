#include "src/luahost/register.h"

#include "src/luahost/app_lua_proxy.h"
#include "src/luahost/common_lua_helper.h"
#include "src/luahost/lent_clips.h"
#include "src/luahost/lua_behaviour_ex.h"
#include "src/luahost/lua_debug.h"

void RegisterLuaHost()
{
    DescribeAppLuaProxy();
    DescribeCommonLuaHelper();
    DescribeLentClips();
    DescribeLuaBehaviour();
    DescribeLuaBehaviourEx();
    DescribeLuaDebug();
}
