/*
 * Drives both debugging aids from Lua and checks the results in C++.
 */
#include "engine/lua/lua_state.h"
#include "engine/scene/scene_test_base.h"
#include "src/luahost/lua_debug.h"

using namespace tessel;

TEST_F(SceneTest, ScriptsShowTheirTablesAndNumberTheirSamples)
{
    DescribeLuaDebug();
    auto* show = (new SceneObject)->Add<ShowLuaComponent>();
    LuaState lua;
    lua.ExportAll();
    lua.SetGlobal("show", show);
    lua.Run("show:SetComponentName('shop') show:RefreshComponent({ price = 3, [1] = 'coin' })", "=test");
    // The second table has no [1], so "coin" stays from the first, while price changes from 3 to
    // 4.5.
    lua.Run("show:RefreshComponent({ price = 4.5, open = true })", "=test");
    EXPECT_EQ(show->componentName, "shop");
    EXPECT_EQ(show->memberValue.Items(),
              (std::map<std::string, std::string>{{"1", "coin"}, {"open", "True"}, {"price", "4.5"}}));
    // The C++ exception for a missing table reaches the caller as a ScriptError.
    EXPECT_THROW(lua.Run("show:RefreshComponent(nil)", "=test"), ScriptError);

    lua.Run("LuaProfiler.GetID('draw') id = LuaProfiler.GetID('sort') LuaProfiler.BeginSample(id)", "=test");
    EXPECT_EQ(lua.Global("id").To<int>(), 1);
    // Two names were given the ids 0 and 1, so 2 is the first one out of range.
    EXPECT_THROW(lua.Run("LuaProfiler.BeginSample(2)", "=test"), ScriptError);
    LuaProfiler::Clear();
    EXPECT_EQ(LuaProfiler::GetID("draw"), 0);
}
