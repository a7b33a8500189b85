#include "engine/core/type.h"
#include "engine/lua/lua_state.h"
#include "engine/lua/patches.h"

#include <gmock/gmock.h>

namespace tessel {
namespace {

using testing::HasSubstr;

struct PatchedShop {
    int Price(int count) const { return m_Base * count; }
    int Price(const std::string& name) const { return m_Base + int(name.size()); }
    Value Keep(Value goods) { return m_Goods = std::move(goods); }
    const std::string& Owner() const { return m_Owner; }
    void SetOwner(const std::string& owner) { m_Owner = owner; }
    static std::string Greeting() { return "hello"; }
    int m_Base = 2;
    std::string m_Owner = "Ann";
    Value m_Goods;
    inline static int s_Opened = 1;
};

struct PatchedDoor : Object {
    int Open(int wide) { return m_Wide = wide; }
    int m_Wide = 0;
};

class PatchesTest : public testing::TestWithParam<const LuaApi* (*)()> {
protected:
    PatchesTest()
    {
        Describe<PatchedShop>("PatchedShop")
            .New<>()
            .Data("Base", &PatchedShop::m_Base)
            .Method<int, PatchedShop, int>("Price", &PatchedShop::Price)
            .Method<int, PatchedShop, const std::string&>("Price", &PatchedShop::Price)
            .Method("Keep", &PatchedShop::Keep)
            .Property("Owner", &PatchedShop::Owner, &PatchedShop::SetOwner)
            .Property("Name", &PatchedShop::Owner)
            .Static("Greeting", &PatchedShop::Greeting)
            .StaticData("Opened", &PatchedShop::s_Opened);
        Describe<PatchedDoor, Object>("PatchedDoor").Method("Open", &PatchedDoor::Open);
        Open();
    }
    ~PatchesTest() override
    {
        m_Lua.reset();
        Patches::Clear();
    }
    void Open()
    {
        m_Lua.emplace(*GetParam()());
        m_Lua->Export(TypeOf<PatchedShop>()); // the patches find all classes all the same
    }
    std::string Try(const std::string& code)
    {
        try {
            const List results = m_Lua->Run("local shop = PatchedShop.New() " + code, "=test");
            EXPECT_EQ(m_Lua->StackHeight(), 0);
            return results.empty() ? "" : results[0].To<std::string>();
        } catch (const ScriptError& error) {
            return error.what();
        }
    }

    std::optional<LuaState> m_Lua;
};

struct PatchCase {
    const char *patch, *code, *result;
};

TEST_P(PatchesTest, RunInPlaceOfTheMembersForScripts)
{
    for (
        auto& [patch, code, result] : std::vector<PatchCase>{
            {"Patch('PatchedShop', 'Price', function(self, count) return self.Base * 100 + count end)",
             "return shop:Price(5) .. ''", "205"},
            {"Patch('PatchedShop', 'Greeting', function() return 'patched' end)", "return PatchedShop.Greeting()",
             "patched"},
            {"local price price = Patch('PatchedShop', 'Price', function(self, ...) return price(self, ...) + 100 end)",
             "return shop:Price(5) .. ' ' .. shop:Price('tea')", "110 105"},
            {"local greet greet = Patch('PatchedShop', 'Greeting', function() return greet() .. '!' end)",
             "return PatchedShop.Greeting()", "hello!"},
            // What a script hands over is what the patch gets.
            {"local keep keep = Patch('PatchedShop', 'Keep', function(self, goods) goods.tea = 3 return keep(self, "
             "goods) "
             "end)",
             "local goods = {} return shop:Keep(goods) == goods and tostring(goods.tea)", "3"},
            {"Patch('PatchedShop', 'Keep', function(self, call) return call(self) end)",
             "return tostring(shop:Keep(function(got) return got == shop end))", "true"},
            {"Patch('PatchedShop', 'Keep', function(...) return select('#', ...), ... end)",
             "local many = {} for i = 1, 200 do many[i] = i end return select(202, shop:Keep((unpack or "
             "table.unpack)(many))) .. ''",
             "200"},
            {"Patch('PatchedShop', 'Keep', function() end)", "return tostring((shop:Keep(5)))", "nil"},
            // A moment later its object is still its own.
            {"Patch('PatchedShop', 'Keep', function(self, base) return function() self.Base = base end end)",
             "local later = shop:Keep(7) local other = PatchedShop.New() later() return shop.Base .. ' ' .. other.Base",
             "7 2"},
            {"local read, write read, write = Patch('PatchedShop', 'Owner', function(self) return read(self) .. '?' "
             "end, "
             "function(self, name) write(self, name .. '!') end)",
             "shop.Owner = 'Bob' return shop.Owner", "Bob!?"},
            {"Patch('PatchedShop', 'Base', nil, function() end)", "shop.Base = 9 return shop.Base .. ''", "2"},
            {"local read read = Patch('PatchedShop', 'Opened', function() return read() + 1 end)",
             "return PatchedShop.Opened .. ''", "2"},
            {"Patch('PatchedShop', 'Price', function() error('broken') end)",
             "return select(2, pcall(shop.Price, shop, 5))", "patch:1: broken"},
            // As the last one says, also when it is no longer the first.
            {"Patch('PatchedShop', 'Price', print) local price price = Patch('PatchedShop', 'Price', function(self, n) "
             "return price(self, n) + 1 end)",
             "return shop:Price(5) .. ''", "11"},
            // The files share their globals, with nobody else.
            {"sold = 0 Patch('PatchedShop', 'Greeting', function() sold = sold + 1 return sold .. tostring(missing) "
             "end)",
             "setmetatable(_G, { __index = function(_, name) error('undeclared ' .. name) end }) "
             "PatchedShop.Greeting() "
             "return PatchedShop.Greeting() .. tostring(rawget(_G, 'sold')) .. tostring(rawget(_G, 'Patch'))",
             "2nilnilnil"},
            {"Patch('PatchedShop', 'Greeting', function() return tostring(PatchedDoor) and 'found' end)",
             "return PatchedShop.Greeting()", "found"}}) {
        Patches::Load(patch, "patch");
        EXPECT_EQ(Try(code), result) << patch;
        Open(); // as when the game's scripts are started anew
        EXPECT_EQ(Try(code), result) << patch;
        Patches::Clear();
        EXPECT_EQ(Try("return shop:Price(5) .. PatchedShop.Greeting() .. shop.Owner"), "10helloAnn") << patch;
    }
}

TEST_P(PatchesTest, RunForClipsAndMessagesToo)
{
    Patches::Load(
        "local open open = Patch('PatchedDoor', 'Open', function(self, wide) return open(self, wide + 1) end)",
        "patch");
    auto* door = new PatchedDoor;
    EXPECT_EQ(CallByName(*door, "Open", {4})[0].To<int>(), 5);
    EXPECT_EQ(door->m_Wide, 5);
    DestroyNow(door);
    Graveyard::EndOfFrame();
}

// A machine in which a file cannot run gets the patches of the first one.
TEST_P(PatchesTest, WorkWhereTheirFileFails)
{
    Patches::Load("if first == false then error('not here') end first = false "
                  "Patch('PatchedShop', 'Price', function(self, count) return self.Base * 100 + count end)",
                  "patch");
    EXPECT_EQ(Try("return shop:Price(5) .. ''"), "205");
    m_Lua->Run("first = false", "=test");
    Open();
    m_Lua->Run("first = false", "=test");
    EXPECT_EQ(Try("shop.Base = 3 return shop:Price(5) .. ''"), "305");
}

TEST_P(PatchesTest, SayWhatTheyCannotReplace)
{
    for (auto& [patch, line] : std::vector<std::pair<const char*, const char*>>{
             {"Patch('Nobody', 'Price', print)", "there is no operation Nobody.Price to patch"},
             {"Patch('PatchedShop', 'Nothing', print)", "there is no operation PatchedShop.Nothing to patch"},
             {"Patch('PatchedShop', 'Price', 5)", "the patch of PatchedShop.Price is no function"},
             {"Patch('PatchedShop', 'Owner', print, 5)", "the patch of PatchedShop.Owner is no function"},
             {"Patch('PatchedShop', 'Name', nil, print)", "PatchedShop.Name is read-only"},
             {"Patch('PatchedShop')", "Patch takes a class, an operation and a function"},
             {"no script at all", "patch:1: "}}) {
        try {
            Patches::Load(patch, "patch");
            FAIL() << patch;
        } catch (const ScriptError& error) {
            EXPECT_THAT(error.what(), HasSubstr(line));
        }
    }
    EXPECT_EQ(Patches::Count(), 0);
}

INSTANTIATE_TEST_SUITE_P(Machines, PatchesTest, testing::Values([] { return &LuaJit(); }, [] { return &Lua53(); }),
                         [](const auto& c) { return c.index ? "Lua53" : "LuaJit"; });

} // namespace
} // namespace tessel
