#include "src/base/log/debug_helper.h"
#include "src/luahost/app_lua_proxy.h"
#include "src/luahost/lua_host_test_base.h"

using testing::HasSubstr;

namespace {

class Scripting : public LuaHostTest {};

TEST_F(Scripting, HandlersHearTheFrameAndTheApplication)
{
    EXPECT_EQ(Launch(R"(
        result = {}
        local function note(name) return function(...) result[#result + 1] = name .. ' ' .. table.concat({...}, ' ') end end
        AppLuaProxy.OnUpdate(note('replaced'))
        AppLuaProxy.OnUpdate(note('update'))
        AppLuaProxy.OnUpdate(nil)
        AppLuaProxy.OnLateUpdate(note('late'))
        AppLuaProxy.OnFixedUpdate(note('fixed'))
        AppLuaProxy.OnPause(function(paused) note('pause')(tostring(paused)) end)
        AppLuaProxy.OnFocus(function(focused) note('focus')(tostring(focused)) end)
        AppLuaProxy.OnMonitor(note('monitor'))
        AppLuaProxy.OnQuit(note('quit'))
    )"),
              "{}");
    Host().Update(16, 17, 100, 101);
    Host().FixedUpdate(20);
    Host().LateUpdate();
    Host().OnApplicationPause(true);
    Host().OnApplicationFocus(false);
    Host().OnMonitor();
    Host().OnApplicationQuit();
    EXPECT_EQ(Result(), R"(["update 16 17 100 101","fixed 20","late ","pause true","focus false","monitor ","quit "])");
}

TEST_F(Scripting, LeftOutArgumentsAreThoseOfCpp)
{
    EXPECT_EQ(Launch(R"(
        local parent, child = SceneObject.New('parent').Transform, SceneObject.New()
        parent.Position = Vector3.New(5, 0)
        child.Transform:SetParent(parent)
        result = { child.Name, child.Transform.LocalPosition.x }
    )"),
              R"(["Object",-5])");
}

TEST_F(Scripting, AMachineIsMadeAnewOnlyWhenScriptsChanged)
{
    const std::string launch = R"(
        AppLuaProxy.OnLuaDestroy(function() print('destroyed', GameCount) end)
        AppLuaProxy.OnUpdate(function() GameCount = GameCount + 1 end)
        GameCount = 0 function G_GetNoticeData(...) return table.concat({...}, '/') end)";
    Launch(launch);
    auto* first = &Lua();
    Host().Update(0, 0, 0, 0);
    Host().CreateLuaState(false);
    EXPECT_EQ(&Lua(), first);
    EXPECT_THAT(TakeDebug(), HasSubstr("不是第一次启动"));
    EXPECT_EQ(Host().GetCallLua()->GetNoticeData("a", "b", 3, "d", "e"), "a/b/3/d/e");

    const tessel::Script old = Lua().Global("G_GetNoticeData").To<tessel::Script>();
    PutByHand({{"launch", "AppLuaProxy.OnPause(function() end)"}});
    Host().CreateLuaState(true);
    const std::string log = TakeDebug();
    EXPECT_LT(log.find("destroyed 1"), log.rfind("The scripts of Nalvora"));
    EXPECT_EQ(log.find("destroyed"), log.rfind("destroyed"));
    EXPECT_FALSE(old->Alive());
    Host().Update(0, 0, 0, 0); // the old one's handlers are not called
    EXPECT_EQ(Host().GetCallLua()->GetNoticeData("a", "b", 3, "d", "e"), "");
}

TEST_F(Scripting, NewScriptsComeAlsoWhenTheOldOnesFailAtTheirEnd)
{
    Launch("AppLuaProxy.OnLuaDestroy(function() error('no way to end') end)");
    EXPECT_EQ(Launch("result = 'new'"), "\"new\"");
    EXPECT_THAT(TakeComplaints(), HasSubstr("no way to end"));
}

TEST_F(Scripting, ANewMachineFindsNothingOldOpen)
{
    for (const std::string version : {"1.0.0", "2.0.0"}) {
        m_Phone.Install(
            {{"bundles/hall/hall.txt", version},
             {"config/cfg_lod.lua", "return {}"},
             {"lua/launch.lua", "result = ResourceLoader.New():SyncLoadAsset('hall.txt', LoadType.Text).Obj"},
             {"pack.json", R"({"AppVersion": ")" + version + R"(", "ResVersion": ")" + version + "\"}"}});
        ASSERT_TRUE(Manager().StartUp());
        Manager().SetReplacedAside();
        EXPECT_EQ(Launch(), tessel::Json::Write(version));
    }
}

TEST_F(Scripting, AFailedLaunchLeavesNoMachine)
{
    EXPECT_THAT(Launch("AppLuaProxy.OnUpdate(error) local x = nil; x.y = 1"),
                HasSubstr("launch.luac\"]:1: attempt to index"));
    EXPECT_EQ(Host().GetLuaState(), nullptr);
    Host().Update(0, 0, 0, 0);
    EXPECT_EQ(Launch("result = 1"), "1");
    PutByHand({});
    try {
        Host().CreateLuaState(true);
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "cannot open launch: No such file or directoryno file 'launch");
    }
}

TEST_F(Scripting, ErrorsOfHandlersLeaveTheCall)
{
    Launch("AppLuaProxy.OnUpdate(function() error('in update') end)");
    try {
        Host().Update(0, 0, 0, 0);
        FAIL();
    } catch (const tessel::ScriptError& error) {
        EXPECT_THAT(error.what(), HasSubstr("launch.luac\"]:1: in update"));
        EXPECT_THAT(error.m_Traceback, HasSubstr("launch.luac"));
    }
}

TEST_F(Scripting, TheExceptionHookFindsTheScripts)
{
    auto find = ScriptManager::FindShowException;
    EXPECT_FALSE(find());
    Launch("Log = { showexception = function(text) result = text end }");
    find()->Invoke<void>(std::string("an error"));
    EXPECT_EQ(Result(), "\"an error\"");
}

TEST_F(Scripting, TheProfilerIsAttachedOnce)
{
    Launch("result = {}", {{"Profiler", "return { start = function(self) result[1] = (result[1] or 0) + 1 end,"
                                        " stop = function(self) result[2] = self.start ~= nil end }"}});
    Host().DetachProfiler();
    Host().AttachProfiler();
    Host().AttachProfiler();
    Host().DetachProfiler();
    EXPECT_EQ(Result(), "[1,true]");
}

} // namespace
