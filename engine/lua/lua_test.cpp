// Everything runs in both machines.
#include "engine/core/geometry.h"
#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/lua/lua_state.h"

#include <gmock/gmock.h>
#include <thread>

namespace tessel {
namespace {

using testing::HasSubstr;

// Has nothing but a constructor and one constant, so a walk over its exported table with pairs can
// meet only "Late".
struct Codes {};
enum class Mood { Calm = 1, Angry = 2 };

struct Counted { // alive ones are counted: an error must not jump over a destructor
    Counted() { ++s_Alive; }
    // Copies must be counted too, since each is destroyed as well. Declaring this also leaves the
    // class without a move constructor, so a move counts as a copy.
    Counted(const Counted&) { ++s_Alive; }
    ~Counted() { --s_Alive; }
    inline static int s_Alive = 0;
};

// Owned jointly by host and scripts. Look hands it out as a bare pointer, and a script must still
// find it equal to the basket that it made.
struct Basket : std::enable_shared_from_this<Basket>, Counted {
    explicit Basket(std::string owner) : m_Owner(std::move(owner)) {}
    std::string m_Owner;
    std::vector<std::string> m_Items;
    int Count() const { return int(m_Items.size()); }
    // Returns itself so that a script can chain basket:Put('x'):Put('y') and both items land in
    // the same basket.
    Basket& Put(std::string item)
    {
        m_Items.push_back(std::move(item));
        return *this;
    }
};

struct Building : Object {
    int m_Floors = 1;
    int AddFloors(int n) { return m_Floors += n; }
};

// Each member stands for one way across the border: overloads, changed arguments, wide integers,
// properties, shared objects, callbacks and lists. The fixture must describe a member before
// scripts can see it.
struct Shop : Building {
    std::string Pick(int n) { return "int " + std::to_string(n); }
    std::string Pick(const std::string& text) { return "text " + text; }
    // Arguments taken by changeable reference come back to the script after the result: ('hi', 4,
    // 2) answers true, "hi!" and 4 + 2 = 6.
    bool Validate(std::string& text, int& pos, int by)
    {
        text += "!";
        pos += by;
        return true;
    }
    int64_t Add(int64_t a, int64_t b) { return a + b; }
    Vec3 GetPlace() const { return m_Place; }
    void SetPlace(Vec3 place) { m_Place = place; }
    std::shared_ptr<Basket> Take(const std::shared_ptr<Basket>& basket) { return m_Basket = basket; }
    Basket* Look() { return m_Basket.get(); }
    // Answers only when the script's value arrives as the very same object; another shop gives
    // null, which scripts see as nil.
    Building* Itself(Building* other) { return other == this ? other : nullptr; }
    // Goes down through m_Next until depth 0 throws, so a script in m_Next that calls Fail again
    // stacks host and script frames in turn. The Counted on each level shows whether the unwinding
    // ran its destructor. Without a callback the answer is 0.
    int Fail(int depth)
    {
        Counted here;
        if (depth == 0)
            throw std::invalid_argument("sold out");
        return m_Next ? m_Next(depth - 1) : 0;
    }
    void Fire(int n) { m_OnSale(n); }
    void Subscribe(Delegate<void(int)> handler) { m_OnSale.Add(std::move(handler)); }
    void Unsubscribe(const Delegate<void(int)>& handler) { m_OnSale.Remove(handler); }
    static int Total(std::vector<int> prices)
    {
        int total = 0;
        for (int price : prices)
            total += price;
        return total;
    }

    Vec3 m_Place{1, 2, 3};
    Mood m_Mood = Mood::Calm;
    std::shared_ptr<Basket> m_Basket;
    Delegate<int(int)> m_Next;
    Event<int> m_OnSale;
    SharedList<SharedRecord<Vec3>> m_Doors;
    SharedMap<std::string, int> m_Prices;
    inline static int s_Opened = 0;
};

class Lua : public testing::TestWithParam<const LuaApi* (*)()> {
protected:
    // Classes are described before the machine is made, because ExportAll exports what is
    // described by then. Bases are named with their class, which is how Town.Shop also gets
    // floors, Most and Name.
    Lua()
    {
        DescribeGeometry();
        DescribeSharedList<std::string>("TextList");
        DescribeSharedList<SharedRecord<Vec3>>("PlaceList");
        DescribeSharedMap<std::string, int>("Prices");
        Describe<Object>("Object").Property("Name", &Object::GetName, &Object::SetName);
        Describe<Building, Object>("Town.Building")
            .Data("floors", &Building::m_Floors)
            .Method("AddFloors", &Building::AddFloors)
            .Constant("Most", 30);
        Describe<Basket>("Town.Basket")
            .New<std::string>()
            .Data("owner", &Basket::m_Owner)
            .Data("items", &Basket::m_Items)
            .Method("Put", &Basket::Put)
            .Method("Count", &Basket::Count);
        Describe<Codes>("Codes").New<>().Constant("Late", 7);
        Describe<Mood>("Mood").Constant("Calm", Mood::Calm).Constant("Angry", Mood::Angry);
        // Pick needs its types written out, since the name alone doesn't tell C++ which overload
        // is meant.
        Describe<Shop, Building>("Town.Shop")
            .New<>()
            .Method<std::string, Shop, int>("Pick", &Shop::Pick)
            .Method<std::string, Shop, const std::string&>("Pick", &Shop::Pick)
            .Method("Validate", &Shop::Validate)
            .Method("Add", &Shop::Add)
            .Method("Take", &Shop::Take)
            .Method("Look", &Shop::Look)
            .Method("Itself", &Shop::Itself)
            .Method("Fail", &Shop::Fail)
            .Method("Fire", &Shop::Fire)
            .Method("Subscribe", &Shop::Subscribe)
            .Method("Unsubscribe", &Shop::Unsubscribe)
            .Property("Place", &Shop::GetPlace, &Shop::SetPlace)
            .Data("mood", &Shop::m_Mood)
            .Data("next", &Shop::m_Next)
            .Data("doors", &Shop::m_Doors)
            .Data("prices", &Shop::m_Prices)
            .Static("Total", &Shop::Total)
            .StaticData("Opened", &Shop::s_Opened);
        m_Lua.emplace(*GetParam()());
        m_Lua->ExportAll();
        m_Lua->SetGlobal("shop", m_Shop);
    }
    // The order matters for the count at the end: closing the machine drops the baskets that
    // scripts hold, and destroying the shop drops the one in m_Basket. Only then can zero be
    // expected.
    ~Lua() override
    {
        m_Lua.reset();
        DestroyNow(m_Shop);
        Graveyard::EndOfFrame();
        EXPECT_EQ(Counted::s_Alive, 0);
    }
    // The first result as text, or the error.
    std::string Try(const std::string& code)
    {
        try {
            List results =
                m_Lua->Run("local text = function(...) local all = {...} for i = 1, select('#', ...) do all[i] = "
                           "tostring(all[i]) end return table.concat(all, ' ') end\n" +
                               code,
                           "=test");
            // Reached only when the script raised nothing; a successful call must leave no value
            // behind.
            EXPECT_EQ(m_Lua->StackHeight(), 0);
            return results.empty() ? "" : results[0].To<std::string>();
        } catch (const ScriptError& error) {
            m_Traceback = error.m_Traceback;
            return error.what();
        }
    }

    Shop* m_Shop = new Shop;
    // Optional, so that a test can end the machine early or put a new one in its place.
    std::optional<LuaState> m_Lua;
    std::string m_Traceback;
};

TEST_P(Lua, ScriptsUseDescribedClasses)
{
    struct Case {
        const char* code;
        const char* result;
    };
    // Kept in a global for the scripts and in a Value for the end of this test, because the
    // fixture destroys only its own shop.
    Value other = m_Lua->Run("other = Town.Shop.New() return other", "=test")[0];
    // The cases share one machine and one shop, so their order counts: AddFloors(2) makes 1 + 2 =
    // 3 floors before a later case sets 9. 9007199254740993 is 2^53 + 1, which no double holds, so
    // it travels as text and the sum with -2^53 must be exactly 1. 1099511627776 is 2^40, beyond a
    // 32-bit integer. The vector case adds (1, 1, 1) to (-7.5, -2, -3).
    for (auto& [code, result] : std::vector<Case>{
             {"return text(shop:Pick(5), shop:Pick('5'), shop:Pick(5.7))", "int 5 text 5 int 5"},
             {"return text(shop:Validate('hi', 4, 2))", "true hi! 6"},
             {"return text(shop:AddFloors(2), shop.floors, Town.Shop.Most, shop.Most)", "3 3 30 30"},
             {"shop.floors = 9 shop.mood = Mood.Angry return text(shop.floors, shop.mood, Mood.IntToEnum(1))", "9 2 1"},
             {"Town.Shop.Opened = 4 return text(Town.Shop.Opened, Town.Shop.Total({1, 2, 3}))", "4 6"},
             {"return text(shop:Itself(shop) == shop, shop:Itself(other))", "true nil"},
             {"shop.Name = 'Corner' return text(shop, Vector3.New(1, 2, 3))", "Corner (Town.Shop) (1, 2, 3)"},
             {"local v = shop.Place v.x = 7.5 return text(shop.Place, v, -v + Vector3.New(1, 1, 1) == "
              "Vector3.New(-6.5, -1, -2))",
              "(1, 2, 3) (7.5, 2, 3) true"},
             {"local b = Town.Basket.New('Ann') shop:Take(b).owner = 'Bob' return text(b.owner, shop:Look() == b)",
              "Bob true"},
             {"local b = Town.Basket.New('Ann') b.items = {'x', 'y'} return text(b:Count(), #b.items, b.items[2])",
              "2 2 y"},
             {"local l = TextList.New() l:Add('x') l:Add('y') local b = Town.Basket.New('A') b.items = l return "
              "text(b:Count())",
              "2"},
             {"return text(IsDestroyed(shop), IsDestroyed(nil), IsDestroyed(null))", "false true true"},
             {"return shop.Floors", "test:2: Town.Shop has no member 'Floors'; did you mean \"floors\"?"},
             {"return Town.Shop.Close()", "test:2: Town.Shop has no member 'Close'"},
             {"shop.Floors = 1", "test:2: Town.Shop has no member 'Floors'; did you mean \"floors\"?"},
             {"Town.Shop.Most = 5", "test:2: Town.Shop.Most is read-only"},
             {"shop.Most = 5", "test:2: Town.Shop.Most is read-only"},
             {"Codes.Late = 5", "test:2: Codes.Late is read-only"},
             {"for name, value in pairs(Codes) do return text(name, value) end", "Late 7"},
             {"return Mood.Glad", "test:2: Mood has no member 'Glad'"},
             {"local all = {} for name, value in pairs(Mood) do all[value] = name end return text(#all, all[2])",
              "2 Angry"},
             {"shop.floors = 1099511627776",
              "test:2: Town.Building.floors: does not take 1099511627776; it takes integer from -2147483648 to "
              "2147483647"},
             {"shop.doors = { { x = {} } }", "test:2: Town.Shop.doors: does not take table; Vector3.x takes number"},
             {"shop:AddFloors(-1099511627776)",
              "test:2: Town.Building.AddFloors does not take (-1099511627776); it takes (integer) -> integer; argument "
              "1 takes integer from -2147483648 to 2147483647"},
             {"shop.mood = 'Calm'", "test:2: Town.Shop.mood: does not take text; it takes Mood: 1 Calm, 2 Angry"},
             {"shop.floors = {}", "test:2: Town.Building.floors: does not take table; it takes integer"},
             {"shop.doors.Count = 1", "test:2: PlaceList.Count is read-only"},
             {"return text(shop:Add('9007199254740993', '-9007199254740992'), (pcall(shop.Add, shop, "
              "'9007199254740993.0', 0)))",
              "1 false"},
             {"shop.Pick(5)", "test:2: Town.Shop.Pick: the first argument is no Town.Shop; is it called with ':'?"},
             {"shop:Pick(shop)",
              "test:2: Town.Shop.Pick does not take (Town.Shop); it takes (integer) -> text or (text) -> text"}})
        EXPECT_EQ(Try(code), result) << code;
    DestroyNow(other.To<Shop*>());
}

// What goes through, and is not what its author meant.
TEST_P(Lua, SlipsAreToldOnceWithTheirLine)
{
    struct Case {
        std::string code, line;
    };
    // These scripts run on, but each slip must be logged. 3000000000 - 2^32 = -1294967296 is what
    // arrives for the floors. The last two cases expect silence: empty tables are fine as lists,
    // and a callback may answer with nothing at all.
    for (auto& [code, line] : std::vector<Case>{
             {"shop.Place = { X = 1, y = 2 }", "Town.Shop.Place: Vector3 has no field \"X\"; did you mean \"x\"?"},
             {"shop.doors = { { x = 1, z = 1, hight = 2 } }",
              "Town.Shop.doors: Vector3 has no field \"hight\"; there are \"x\", \"y\", \"z\""},
             {"shop.doors = { x = 1 }", "Town.Shop.doors: a list of Vector3 is due, and not a record with \"x\""},
             {"Town.Shop.Total({ tea = 2 })",
              "Town.Shop.Total: a list of integer is due, and not a record with \"tea\""},
             {"shop.mood = 7", "Town.Shop.mood: there is no value 7 of Mood: 1 Calm, 2 Angry"},
             {"shop.floors = 3000000000", "3000000000 is too large for a whole number here: it arrives as -1294967296"},
             {"shop.next = function() return {} end shop:Fail(1)",
              "test:2: this function answers with table, the client takes integer"},
             {"shop.Place = { x = 1, y = 2 } shop.doors = {} Town.Shop.Total({}) shop.mood = Mood.Angry", ""},
             {"shop.next = function() end shop:Fail(1) shop.next = nil", ""}}) {
        std::string told;
        // Slips that were told are remembered, so without this a case could stay silent because of
        // an earlier one.
        Log::ForgetTold();
        // Held under a name because Remove needs the same delegate again. WithCaller runs inside
        // the callback, while the script is still at the line that is looked up.
        const Delegate<void(const LogEntry&)> hear(
            [&](const LogEntry& entry) { told += Log::WithCaller(entry.m_Text); });
        Log::s_OnEntry.Add(hear);
        // Three rounds of the same slip must give one message, not three.
        Try("for frame = 1, 3 do " + code + " end");
        Log::s_OnEntry.Remove(hear);
        // A text that starts with "test:2" brings its own place; the others get theirs from the
        // caller's line.
        EXPECT_EQ(told, line.empty() || line.starts_with("test:2") ? line : line + " (test:2)") << code;
    }
}

TEST_P(Lua, WhatIsSharedKeepsAScriptsWrites)
{
    // The host's list counts from 0, so doors[0] is the first door, while ToTable makes a script
    // table that counts from 1. "Count" goes in through Add as an ordinary key, and assigning nil
    // takes "cake" out again.
    EXPECT_EQ(Try(R"(
        shop.doors = { { x = 1 } }
        shop.doors:Add(Vector3.New(2, 0, 0))
        shop.doors[0].y = 5
        shop.prices.tea, shop.prices.cake = 3, 4
        shop.prices:Add('Count', 9)
        shop.prices.cake = nil
        local basket = Town.Basket.New('Ann')
        basket:Put('x'):Put('y')
        return text(#shop.doors, shop.doors == shop.doors, shop.doors:ToTable()[2].x == 2, shop.prices.cake, basket:Count())
    )"),
              "2 true true nil 2");
    // The script changed y through the element that it read, so the write must have reached the
    // host's own record.
    EXPECT_EQ(m_Shop->m_Doors.Get(0)->y, 5);
    EXPECT_EQ(m_Shop->m_Prices.Items(), (std::map<std::string, int>{{"Count", 9}, {"tea", 3}}));
    EXPECT_EQ(m_Lua->Run("return shop.prices", "=test")[0].To<Map>().Size(), 2u);
    EXPECT_THAT(Try("return shop.doors[2]"), HasSubstr("index 2 is out of range: 0 to 1"));

    // A plain copy would still share its records with the shop. After Remap the copy stands alone:
    // its y = 6 and the removed door must not show in the shop, which keeps two doors and y = 5.
    auto cloned = m_Shop->m_Doors;
    Remap<decltype(cloned)>::Do(cloned, {});
    cloned.Get(0)->y = 6;
    cloned.RemoveAt(1);
    EXPECT_EQ(Try("return text(shop.doors.Count, shop.doors[0].y == 5)"), "2 true");
}

TEST_P(Lua, WideIntegersStayExact)
{
    // Lies between 2^56 and 2^57, where doubles are 16 apart, so a trip through a double would
    // lose the last digit. The 5.1 machine has no integer type of its own, which makes this a real
    // question there.
    const int64_t wide = 0x0123'4567'89ab'cdef;
    m_Lua->SetGlobal("wide", wide);
    EXPECT_EQ(m_Lua->Global("wide").To<int64_t>(), wide);
    List sums = m_Lua->Run("return shop:Add(wide, 1), shop:Add(-wide, -1), shop:Add(2, 3), wide == wide", "=test");
    EXPECT_EQ(sums[0].To<int64_t>(), wide + 1);
    // The script negates the value itself, so unary minus has to be exact as well.
    EXPECT_EQ(sums[1].To<int64_t>(), -wide - 1);
    EXPECT_EQ(sums[2].To<int64_t>(), 5);
    EXPECT_TRUE(sums[3].To<bool>());
}

TEST_P(Lua, ErrorsCrossTheBorderBothWays)
{
    // Inside a script the host's exception is an ordinary error that pcall catches, with the line
    // of the call put before it.
    EXPECT_EQ(Try("return text(pcall(shop.Fail, shop, 0))"), "false test:2: sold out");
    EXPECT_EQ(Try("shop:Fail(0)"), "test:2: sold out");
    EXPECT_THAT(m_Traceback, HasSubstr("test:2:"));
    // An error needs no text in Lua; the exception still has to say something about it.
    EXPECT_EQ(Try("error({})"), "(the error is a table value)");
    // This one fails in Load, before a line has run, and must arrive in the same way.
    EXPECT_THAT(Try("return 1 +"), testing::StartsWith("test:2: unexpected symbol near"));

    // A host function goes the other way and is called by the script: 2 * 4 = 8, and the text '5'
    // is taken as a number, which gives 10.
    m_Shop->m_Next = [](int depth) { return 2 * depth; };
    EXPECT_EQ(Try("return text(shop.next(4), shop.next('5'))"), "8 10");
    EXPECT_EQ(Try("shop.next({}, 'x')"), "test:2: this function of the client does not take (table, text)");

    // Script → host → script → host…, and an error at the bottom.
    m_Lua->Run("shop.next = function(depth) return (shop:Fail(depth)) end", "=test");
    // Fail(20) calls next(19), which calls Fail(19), and so on down to Fail(0). The brackets
    // around the script's call prevent a tail call, so each level keeps its frame and line. The
    // message must carry one place only, that of the innermost call, however many borders it
    // crossed.
    try {
        m_Lua->Run("shop:Fail(20)", "=test");
        FAIL();
    } catch (const ScriptError& error) {
        EXPECT_STREQ(error.what(), "test:1: sold out");
        // Stops the test here, since rethrowing an empty exception pointer is undefined.
        ASSERT_TRUE(error.m_Inner);
        // The outermost error wraps the one that came out of m_Next one level below, which is a
        // ScriptError itself.
        EXPECT_THROW(std::rethrow_exception(error.m_Inner), ScriptError);
    }
    EXPECT_THAT(Try("return text(pcall(shop.Fail, shop, 3))"), testing::MatchesRegex("false test:.: sold out"));
    // Far beyond the 150 nested calls that LuaCore::Run admits, so it must end as an error and not
    // in a crash.
    EXPECT_THAT(Try("shop:Fail(1000000)"), HasSubstr("stack overflow"));
    EXPECT_EQ(Counted::s_Alive, 0);
}

TEST_P(Lua, CoroutinesCallTheHostAndAreCalledBack)
{
    EXPECT_EQ(Try(R"(
        local order = {}
        shop:Subscribe(function(n) order[#order + 1] = n end)
        local co = coroutine.wrap(function(n)
            while n do shop:Fire(n) n = coroutine.yield(n * 2) end
        end)
        local sum = co(1) + co(2)
        return text(sum, table.concat(order, ','), pcall(coroutine.wrap(function() shop:Fail(0) end)))
    )"),
              "6 1,2 false test:9: sold out");
}

TEST_P(Lua, EndlessRecursionIsAnErrorWithItsLine)
{
    // Each script recurses by another route: plain calls, coroutine.wrap, resume with the error
    // passed on, a gsub callback and a sort comparison. In the first, "1 +" matters, because a
    // tail call would loop forever without using stack.
    for (const char* code :
         {"local function f() return 1 + f() end f()", "local function f() coroutine.wrap(f)() end f()",
          "local function f() local good, text = coroutine.resume(coroutine.create(f)) if not good then error(text) "
          "end "
          "end f()",
          "local function f() return (string.gsub('x', 'x', f)) end f()",
          "local function f(a, b) table.sort({ 1, 2, 3 }, f) return a < b end f(1, 2)"}) {
        // Only this word is expected, since the routes may run into different limits with
        // different messages.
        EXPECT_THAT(Try(code), HasSubstr("overflow")) << code;
        EXPECT_THAT(m_Traceback, HasSubstr("test:2: ")) << code;
    }
    // Wrapped coroutines must otherwise behave as usual: a nil at the end of the arguments still
    // counts, so there are 2.
    EXPECT_EQ(Try("return text(pcall(coroutine.wrap(function(...) return select('#', ...) end), 1, nil))"), "true 2");
    EXPECT_THAT(Try("local f = coroutine.wrap(function() error('a slip') end) f()"), HasSubstr("test:2: a slip"));
    EXPECT_THAT(Try("local f = coroutine.wrap(5)"), testing::StartsWith("test:2: bad argument #1"));
    EXPECT_THAT(Try("local s = ('x'):gsub()"), testing::StartsWith("test:2: bad argument #1 to 'gsub'"));
}

TEST_P(Lua, ScriptFunctionsAreEqualAsCallbacks)
{
    // Each mention of on_sale hands the host a new reference, so removing works only if references
    // to one function are equal. Two subscriptions less one leave one: the first Fire adds 5. Of
    // the two removals after it, the second finds nothing, and the last Fire adds 0.
    EXPECT_EQ(Try(R"(
        sold = 0
        local function on_sale(n) sold = sold + n end
        shop:Subscribe(on_sale) shop:Subscribe(on_sale)
        shop:Unsubscribe(on_sale)
        shop:Fire(5)
        shop:Unsubscribe(on_sale) shop:Unsubscribe(on_sale)
        shop:Fire(5)
        return text(sold)
    )"),
              "5");
}

TEST_P(Lua, ReferencesDieWithTheMachine)
{
    // Leaves script functions in a delegate and in an event, and a basket in the shop, before the
    // machine goes away.
    m_Lua->Run(
        "function f() return 1 end t = { a = 1 } shop.next = f shop:Subscribe(f) shop:Take(Town.Basket.New('Ann'))",
        "=test");
    Script function = m_Lua->Global("f").To<Script>(), table = m_Lua->Global("t").To<Script>();
    EXPECT_EQ(function->Invoke<int>(), 1);
    m_Lua.reset();
    // From here on the references must answer like none: a call gives the default 0, a read gives
    // none, a write does nothing, and the event passes over its dead handler.
    EXPECT_FALSE(function->Alive());
    EXPECT_TRUE(Value(function).IsNone());
    EXPECT_EQ(function->Invoke<int>(), 0);
    EXPECT_TRUE(table->Get("a").IsNone());
    table->Set("a", 2);
    EXPECT_FALSE(m_Shop->m_Next);
    m_Shop->Fire(1);
    EXPECT_EQ(m_Shop->m_Basket->m_Owner, "Ann"); // shared with the dead script
    m_Shop->m_Basket.reset();
}

TEST_P(Lua, AMachineMayEndInsideItsOwnCall)
{
    // Replaces the fixture's machine by one whose "stop" destroys the LuaState while a script is
    // calling it. The core then has to last until the outermost call returns.
    auto run = [this](const char* code) {
        m_Lua.emplace(*GetParam()());
        m_Lua->SetGlobal("stop", Callable(std::make_shared<const std::function<int(Stack&)>>([this](Stack&) {
                             m_Lua.reset();
                             return 0;
                         })));
        return m_Lua->Run(code, "=test")[0].To<Script>();
    };
    // The script goes on after stop(), and its result is read before the machine closes.
    Script quit = run("return function() stop() return 'still here' end");
    EXPECT_EQ(quit->Invoke<std::string>(), "still here");
    EXPECT_FALSE(quit->Alive());
    // The same through Get: the raw read finds nothing, so "__index" runs as a nested call and
    // ends the machine before it answers.
    Script shop = run("return setmetatable({}, { __index = function() stop() return 5 end })");
    EXPECT_EQ(shop->Get("price").To<int>(), 5);
}

TEST_P(Lua, DestroyedObjectsAreNoneForScripts)
{
    auto* other = new Shop;
    m_Lua->SetGlobal("other", other);
    // A callback bound to an object has to notice when that object is destroyed, which the call
    // add(1) checks further down.
    m_Shop->m_Next = {other, &Building::AddFloors};
    EXPECT_EQ(Try("add = shop.next return text(add(1))"), "2");
    int shown = 0, gone = 0;
    auto count = [&](int32_t, Object* object) { ++shown, gone += !object; };
    m_Lua->Objects(count);
    // Two, the shop of the fixture and the other one.
    EXPECT_EQ(shown, 2);
    DestroyNow(other);
    // The script's value remains although the object is gone: it counts as destroyed, goes to the
    // host as null and prints as "null".
    EXPECT_EQ(Try("return text(IsDestroyed(other), shop:Itself(other), other)"), "true nil null");
    EXPECT_EQ(Try("other:AddFloors(1)"), "test:2: Town.Building.AddFloors: the object is destroyed");
    EXPECT_EQ(Try("add(1)"), "test:2: the object of this function is destroyed");
    // The counters run on from the first visit, so only gone is looked at: the one object that is
    // handed over as null.
    m_Lua->Objects(count);
    EXPECT_EQ(gone, 1);
    EXPECT_EQ(m_Lua->ForgetDestroyed(), 1);
    // Forgetting is done once for each object, so a second call finds none.
    EXPECT_EQ(m_Lua->ForgetDestroyed(), 0);
}

TEST_P(Lua, TablesAreReadAndWrittenFromOutside)
{
    Script table = m_Lua->NewTable();
    table->Set("name", "x");
    // A host list becomes a script table that counts from 1, so its first element is inner[1][1]
    // and the empty map is inner[1][2].
    table->Set(1, List{1, Map()});
    m_Lua->SetGlobal("space.inner", table);
    EXPECT_EQ(Try("return text(space.inner.name, space.inner[1][1], type(space.inner[1][2]))"), "x 1 table");
    // A null pointer is none as a key, which PushKey refuses.
    EXPECT_THROW(table->Set(nullptr, 1), std::runtime_error);
    int entries = 0;
    // The visitor adds "name2" and "12" during the walk. Each walks over pairs copied beforehand,
    // so the count stays at the two original keys.
    table->Each([&](const Value& key, const Value&) {
        table->Set(key.To<std::string>() + "2", 1); // a visitor may change the table
        ++entries;
    });
    EXPECT_EQ(entries, 2);
    Script child =
        m_Lua->Run("return setmetatable({}, { __index = function(_, key) return key .. '!' end })", "=test")[0]
            .To<Script>();
    EXPECT_EQ(child->Get("inherited").To<std::string>(), "inherited!");
    Script shop =
        m_Lua
            ->Run("local class = { Price = function(self, n) return self.price * n end } class.__index = class "
                  "return setmetatable({ price = 3 }, class)",
                  "=test")[0]
            .To<Script>();
    // The method is found in the class behind "__index" and gets the table as self: 3 * 4 = 12.
    EXPECT_EQ(shop->InvokeMethod<int>("Price", 4), 12);
    // A missing method answers with the default value instead of an error.
    EXPECT_EQ(shop->InvokeMethod<int>("Missing", 4), 0);
    EXPECT_TRUE(m_Lua->Global("space.missing.deeper").IsNone());
    // Many scripts guard their globals like this; looking up an unknown name from C++ must still
    // give none and not raise.
    m_Lua->Run("setmetatable(_G, { __index = function(_, key) error('undeclared ' .. key) end })", "=test");
    EXPECT_TRUE(m_Lua->Global("undeclared").IsNone());
    EXPECT_EQ(m_Lua->StackHeight(), 0);
}

TEST_P(Lua, OtherThreadsMayDropReferencesButNotCall)
{
    m_Lua->Run("calls = 0 function f() calls = calls + 1 end", "=test");
    Script function = m_Lua->Global("f").To<Script>();
    // Makes this thread the main one, so that the thread started below counts as a background
    // thread.
    MainThread::Adopt();
    Log::s_Print = false;
    std::thread([&] {
        // Must do nothing but log: the counter in the script is still 0 at the end.
        function->Invoke<void>();
        // Drops the test's reference on the wrong thread, which may only queue it; Collect below
        // frees it on the main one.
        function.reset();
    }).join();
    std::string logged;
    Log::s_OnEntry = [&](const LogEntry& entry) { logged += entry.m_Text; };
    // Hands out here what the other thread has logged, after the listener was set.
    Log::FirePending();
    Log::s_OnEntry.Clear();
    Log::s_Print = true;
    EXPECT_EQ(logged, "Can't call lua function in bg thread");
    m_Lua->Collect();
    EXPECT_EQ(m_Lua->Global("calls").To<int>(), 0);
}

// Finalizers run inside any call that makes a value, where nobody could catch their error.
TEST_P(Lua, FinalizersOfScriptsCannotRaise)
{
    // Lua 5.3 runs "__gc" of plain tables, while 5.1 runs it only for userdata. The open files in
    // the next script bring finalizers to both machines.
    m_Lua->Run("for i = 1, 100 do setmetatable({}, { __gc = function() error('from a finalizer') end }) end", "=test");
    m_Lua->Run("pcall(function() getmetatable(io.stdout).__gc = function() error('from a file') end end) "
               "for i = 1, 100 do io.open('/dev/null') end",
               "=test");
    // Each text is different and about 1000 characters long, some 2 MB together, so that
    // collections can fall into the host's own pushes.
    for (int i = 0; i < 2000; ++i)
        m_Lua->SetGlobal("text", std::string(1000, 'x') + std::to_string(i));
    // The first round calls the finalizers that are left, the second frees their values.
    m_Lua->Run("collectgarbage() collectgarbage()", "=test");
}

TEST_P(Lua, FinalizersThatScriptsCallThemselvesEndTheirValueOnly)
{
    // Calling the finalizer by hand, even twice, takes the object away from this one script value.
    // The error therefore speaks of a wrong first argument and not of a destroyed object.
    EXPECT_EQ(Try("local release = debug.getmetatable(shop).__gc release(shop) release(shop) shop:AddFloors(1)"),
              "test:2: Town.Building.AddFloors: the first argument is no Town.Building; is it called with ':'?");
    // The shop itself is untouched, so showing it again gives a working value: 1 + 1 = 2 floors.
    m_Lua->SetGlobal("shop", m_Shop);
    EXPECT_EQ(Try("return text(shop:AddFloors(1))"), "2");
}

// Each test above runs once with every machine; the index gives the readable suffix, 0 for LuaJit
// and 1 for Lua53.
INSTANTIATE_TEST_SUITE_P(Machines, Lua, testing::Values([] { return &LuaJit(); }, [] { return &Lua53(); }),
                         [](const auto& c) { return c.index ? "Lua53" : "LuaJit"; });

TEST(LuaMachines, LiveInOneProcessAndShareFunctions)
{
    // Both are open at the same time and use the same classes of the host, so neither may disturb
    // the other.
    LuaState jit(LuaJit()), other(Lua53());
    jit.Run("function double(n) return 2 * n, _VERSION end", "=jit");
    // The function isn't copied: it stays in its own machine and is called there through the host,
    // which is why it reports "Lua 5.1" to a script of 5.3.
    other.SetGlobal("double", jit.Global("double"));
    List results = other.Run("local n, version = double(21) return n, version, _VERSION", "=53");
    EXPECT_EQ(results[0].To<int>(), 42);
    EXPECT_EQ(results[1].To<std::string>(), "Lua 5.1");
    EXPECT_EQ(results[2].To<std::string>(), "Lua 5.3");
    // Unlike a function, a table of one machine can't be handed to another, and the attempt has to
    // throw.
    EXPECT_THROW(other.SetGlobal("table", jit.NewTable()), std::runtime_error);
    EXPECT_FALSE(
        jit.Run("jit.on() return (jit.status())", "=jit")[0].To<bool>()); // its compiler would crash the client
}

} // namespace
} // namespace tessel
