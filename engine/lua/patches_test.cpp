#include "engine/core/type.h"
#include "engine/lua/lua_state.h"
#include "engine/lua/patches.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

struct PatchedShop {
    int Price(int count) const { return m_Base * count; }
    static std::string Greeting() { return "hello"; }
    int m_Base = 2;
};

class PatchesTest : public testing::Test {
protected:
    PatchesTest()
    {
        Describe<PatchedShop>("PatchedShop")
            .New<>()
            .Data("Base", &PatchedShop::m_Base)
            .Method("Price", &PatchedShop::Price)
            .Static("Greeting", &PatchedShop::Greeting);
    }
    ~PatchesTest() override { Patches::Clear(); }
};

TEST_F(PatchesTest, ReplaceOperationsForScriptsOfBothMachines)
{
    for (const LuaApi* api : {&LuaJit(), &Lua53()}) {
        LuaState lua(*api);
        lua.ExportAll();
        const auto run = [&](const std::string& text) { return lua.Run(text, "@test")[0]; };
        EXPECT_EQ(run("return PatchedShop.New():Price(5)").To<int>(), 10);
        Patches::Load(R"(Patch("PatchedShop", "Price", function(self, count) return self.Base * 100 + count end)
                         Patch("PatchedShop", "Greeting", function() return "patched" end))",
                      "a");
        EXPECT_EQ(run("return PatchedShop.New():Price(5)").To<int>(), 205);
        EXPECT_EQ(run("return PatchedShop.Greeting()").To<std::string>(), "patched");
        EXPECT_EQ(Patches::Count(), 2);
        Patches::Load(R"(Patch("PatchedShop", "Price", function() error("broken") end))", "b"); // the latest counts
        EXPECT_FALSE(run("return (pcall(function() return PatchedShop.New():Price(5) end))").To<bool>());
        Patches::Clear();
        EXPECT_EQ(run("return PatchedShop.New():Price(5)").To<int>(), 10);
    }
}

TEST_F(PatchesTest, SayWhatTheyCannotReplace)
{
    for (const char* bad : {"Patch('Nobody', 'Price', print)", "Patch('PatchedShop', 'Nothing', print)",
                            "Patch('PatchedShop', 'Price', 5)", "Patch('PatchedShop')", "no script at all"})
        EXPECT_THROW(Patches::Load(bad, "bad"), ScriptError) << bad;
    EXPECT_EQ(Patches::Count(), 0);
}

} // namespace
} // namespace tessel
