#include "engine/device/facts.h"
#include "src/base/bytes/lua_dll.h"
#include "src/luahost/lua_host_test_base.h"
#include "src/luahost/require_all_pre_loader.h"

using testing::HasSubstr;
using testing::Not;

namespace {

class ScriptLoading : public LuaHostTest {};

TEST_F(ScriptLoading, ModulesAreFilesOfTheirNameWithAllDots)
{
    EXPECT_EQ(
        Launch("result = { require('shop.items.list'), debug.getinfo(dofile, 'S').what, select('#', dofile('two')) }",
               {{"shop.items.list", "return (...)"}, {"two", "return 1, 2"}}),
        R"(["shop.items.list","C",2])");
    const std::string missing = Launch("require 'nowhere'");
    EXPECT_THAT(missing, HasSubstr("module 'nowhere' not found:"));
    EXPECT_THAT(missing, HasSubstr("no file 'nowhere"));
    EXPECT_THAT(missing, Not(HasSubstr(".so"))); // only the resource system is asked
    EXPECT_THAT(Launch("require 'bad'", {{"bad", "return +"}}), HasSubstr("bad.luac:1: unexpected symbol"));
    EXPECT_THAT(Launch("require = nil requireall()"), HasSubstr("requireall needs the function 'require'"));
}

TEST_F(ScriptLoading, DofileAndLoadfileAnswerTheirOwnWay)
{
    EXPECT_EQ(
        Launch("result = { pcall(dofile, 'nowhere') }"),
        R"([false,"[string \"launch.luac\"]:1: cannot open nowhere: No such file or directoryno file 'nowhere"])");
    EXPECT_THAT(Launch("result = { select('#', loadfile('bad')), select(2, loadfile('bad')), loadfile('good')() }",
                       {{"bad", "return +"}, {"good", "return 5"}}),
                HasSubstr(R"([2,"[string \"bad.luac\"]:1: unexpected symbol)"));
    EXPECT_THAT(Launch("dofile('fails')", {{"fails", "error('inside')"}}), HasSubstr("inside"));
}

// The machine runs whatever bytes it gets: nothing may reach it that the manifest does not vouch for.
TEST_F(ScriptLoading, ChangedScriptsDoNotRun)
{
    Pack({{"launch", "result = { select(2, pcall(require, 'shop')) }"}, {"shop", "return 'the shop'"}});
    EXPECT_EQ(Launch(), R"(["the shop"])");
    std::string changed = "return 'our shop'"; // as long as the other: a shorter or longer one is fetched again
    LuaDLL::encry_encrypt(ResourceConfig::s_LuaKey, changed, 0, int32_t(changed.size()));
    Download("shop.luac", changed);
    EXPECT_THAT(Launch(), HasSubstr("module 'shop' not found"));
    EXPECT_THAT(TakeComplaints(), HasSubstr("The script shop.luac is not the one of the manifest"));
}

TEST_F(ScriptLoading, FilesByHandAreTextInAReleasedClient)
{
    const std::string compiled =
        tessel::LuaState().Run("return string.dump(loadstring('return 5'))", "=test")[0].To<std::string>();
    for (bool areChunks : {true, false}) {
        ResourceConfig::s_UseLuaBytes = areChunks;
        EXPECT_EQ(Launch("result = { require 'text', (pcall(require, 'compiled')) }",
                         {{"text", "return 'by hand'"}, {"compiled", compiled}}),
                  R"(["by hand",false])");
        EXPECT_THAT(TakeComplaints(), HasSubstr("was put there by hand and is compiled: it does not run."));
    }
    ResourceConfig::s_UseLuaBytes = true;
}

TEST_F(ScriptLoading, LogFunctionsJoinTheirArguments)
{
    std::string asserted;
    LogWrapper::SetKey("assert", true);
    BaseUtil::LogHelper::LogFatal.Add([&](std::string_view line) { asserted += line; });
    Launch(R"(
        print() print(nil, true, 1, 0.5, 'x', 9007199254740993LL) print({})
        logassert(true, 'fine') logassert(false, 'wrong', 2) logkey(5, 'a number is a key too')
        logerror('an', 'error')
    )");
    LogWrapper::SetKey("assert", false);
    BaseUtil::LogHelper::LogFatal.Clear();
    EXPECT_THAT(TakeDebug(), testing::ContainsRegex("\n\nnil true 1 0.5 x 9007199254740993\ntable:0x[0-9A-F]+\n"));
    EXPECT_EQ(asserted, "[Assert]  wrong 2\n");
    EXPECT_THAT(TakeComplaints(), HasSubstr("an error\n"));
}

TEST_F(ScriptLoading, AnExceptionOfAScriptKnowsTheCallsThatLedToIt)
{
    std::string calls;
    LogWrapper::SetKey("exception", true);
    BaseUtil::LogHelper::LogException.Add([&](const std::exception_ptr& error) { calls = tessel::TracebackOf(error); });
    Launch("local function sell() logexception('sold out') end sell()");
    LogWrapper::SetKey("exception", false);
    BaseUtil::LogHelper::LogException.Clear();
    EXPECT_THAT(calls, HasSubstr("launch.luac\"]:1: in function 'sell'"));
}

class RequiringAll : public LuaHostTest, public testing::WithParamInterface<bool> {
protected:
    RequiringAll() { RequireAllPreLoader::s_OpenPreLoad = GetParam(); }
    ~RequiringAll() override { RequireAllPreLoader::s_OpenPreLoad = true; }
};

TEST_P(RequiringAll, GoesOnInOrderAndSkipsWhatFails)
{
    const std::string note = "order[#order + 1] = (...) ";
    std::map<std::string, std::string> scripts = {
        {"b", note + "require 'z'"}, {"a", note}, {"z", note}, {"Table", note}, {"bad", "error('of bad')"},
        {"test.left_out", note}};
    for (int i = 0; i < 40; ++i)
        scripts["many" + std::to_string(100 + i)] = "many = (many or 0) + 1";
    scripts["launch"] = "order = {} requireall({'left_out'}) order[#order + 1] = many result = order";
    Pack(scripts);
    RequireAllPreLoader::s_Served = 0;
    EXPECT_EQ(Launch(), R"(["a","b","z","Table",40])"); // "table" is a library, and no reason to leave that script out
    EXPECT_EQ(RequireAllPreLoader::s_Served >= 40, GetParam()) << "who read the files";
    EXPECT_THAT(TakeComplaints(), HasSubstr("of bad"));
    EXPECT_FALSE(RequireAllPreLoader::GetLuaBuffer("a")); // the run is over
}
INSTANTIATE_TEST_SUITE_P(Preloader, RequiringAll, testing::Bool());

} // namespace
