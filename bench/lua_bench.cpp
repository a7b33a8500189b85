// Calls across the border of the script machine beside a binding of the same calls written by hand through the
// machine's plain C interface; loading all scripts with and without the threads that read ahead; what re-creations
// leave behind.
#include "engine/core/type.h"
#include "engine/lua/lua_state.h"
#include "src/luahost/lua_host_test_base.h"
#include "src/luahost/require_all_pre_loader.h"

#include <luajit-2.1/lua.hpp>

#include <benchmark/benchmark.h>
#include <malloc.h>

using namespace tessel;

namespace {

// Times calls in both directions between host and script, through LuaState and through
// hand-written C functions, and then the start of a host with 2,000 modules and the memory left
// after many new machines. Shop is the object that scripts call, with one entry of s_Calls for
// each kind of call; Loop turns an entry into a function that repeats it. The call benchmarks are
// registered at the end, one for each call and machine, the others by macro. Anything compiled or
// set up beforehand stays outside the timed loops.
constexpr int kLoop = 10'000; // calls in one run of a script

struct Shop : Object {
    int Add(int a, int b) { return m_Sum = a + b; }
    int Measure(std::string_view text) { return int(text.size()); }
    Shop* Next(Shop* other) { return other; }
    int m_Sum = 0;
};

// The same class by hand: methods in a table, a userdata that holds the pointer, objects kept in a weak table.
namespace byhand {

// Raises a Lua error if the argument is not a userdata with the "Shop" metatable, so the callers
// need no check of their own.
Shop* Check(lua_State* L, int i)
{
    return *static_cast<Shop**>(luaL_checkudata(L, i, "Shop"));
}

// Leaves exactly one value on the stack: the userdata for this pointer, taken from the "objects"
// table or made now. As a pointer has one userdata while that lives, the same object compares
// equal in a script.
void Push(lua_State* L, Shop* shop)
{
    lua_getfield(L, LUA_REGISTRYINDEX, "objects");
    lua_pushlightuserdata(L, shop);
    lua_rawget(L, -2);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        *static_cast<Shop**>(lua_newuserdata(L, sizeof(Shop*))) = shop;
        luaL_getmetatable(L, "Shop");
        lua_setmetatable(L, -2);
        lua_pushlightuserdata(L, shop);
        lua_pushvalue(L, -2);
        // The stack is objects, userdata, pointer, userdata, so the table is at -4. The call takes
        // the upper two and leaves the userdata for the caller.
        lua_rawset(L, -4);
    }
    // Takes the "objects" table out from under the result.
    lua_remove(L, -2);
}

int Add(lua_State* L)
{
    lua_pushinteger(L, Check(L, 1)->Add(int(luaL_checkinteger(L, 2)), int(luaL_checkinteger(L, 3))));
    return 1;
}
int Measure(lua_State* L)
{
    size_t size = 0;
    // The pointer belongs to the Lua string, which stays on the stack during the call, so the text
    // is passed on without a copy.
    const char* text = luaL_checklstring(L, 2, &size);
    lua_pushinteger(L, Check(L, 1)->Measure({text, size}));
    return 1;
}
int Next(lua_State* L)
{
    Push(L, Check(L, 1)->Next(Check(L, 2)));
    return 1;
}
int Index(lua_State* L) // properties first, then methods
{
    if (const char* key = lua_tostring(L, 2); std::strcmp(key, "sum") == 0) {
        lua_pushinteger(L, Check(L, 1)->m_Sum);
        return 1;
    }
    // The methods are in the closure's first upvalue; an unknown name gives nil.
    lua_pushvalue(L, 2);
    lua_rawget(L, lua_upvalueindex(1));
    return 1;
}

lua_State* Open(Shop* shop)
{
    lua_State* L = luaL_newstate();
    luaL_openlibs(L);
    // Also files the table in the registry under this name, where luaL_checkudata and
    // luaL_getmetatable look for it.
    luaL_newmetatable(L, "Shop");
    lua_newtable(L);
    for (luaL_Reg method : {luaL_Reg{"Add", Add}, {"Measure", Measure}, {"Next", Next}}) {
        lua_pushcfunction(L, method.func);
        lua_setfield(L, -2, method.name);
    }
    // Takes the method table off the stack and makes it the upvalue that Index reads.
    lua_pushcclosure(L, Index, 1);
    lua_setfield(L, -2, "__index");
    lua_newtable(L);
    lua_newtable(L);
    // Weak values: the table finds a userdata again but does not keep it from being collected.
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_setfield(L, LUA_REGISTRYINDEX, "objects");
    Push(L, shop);
    lua_setglobal(L, "shop");
    return L;
}

} // namespace byhand

struct Call {
    const char* name;
    const char* code;
};
const Call s_Calls[] = {{"numbers", "shop:Add(i, 2)"},
                        {"text", "shop:Measure('a text of the game, longer than a short one')"},
                        {"objects", "shop:Next(shop)"},
                        {"property", "local sum = shop.sum"}};

// The script returns a function, so compiling it is not part of the timed call. The local copy of
// shop spares a look-up of the global in each of the 10,000 rounds.
std::string Loop(const Call& call)
{
    return "local shop = shop return function() for i = 1, " + std::to_string(kLoop) + " do " + call.code + " end end";
}

void ScriptCallsHost(benchmark::State& state, const LuaApi& machine, const Call& call)
{
    Describe<Shop>("Shop")
        .Method("Add", &Shop::Add)
        .Method("Measure", &Shop::Measure)
        .Method("Next", &Shop::Next)
        .Data("sum", &Shop::m_Sum);
    auto* shop = new Shop;
    {
        // The machine and its script end with this block, before the object they refer to is
        // destroyed.
        LuaState lua(machine);
        lua.SetGlobal("shop", shop);
        Script loop = lua.Run(Loop(call), "=bench")[0].To<Script>();
        for (auto _ : state)
            loop->Invoke<void>();
    }
    state.SetItemsProcessed(state.iterations() * kLoop);
    DestroyNow(shop);
    // No engine runs frames here, so the end of a frame is called by hand.
    Graveyard::EndOfFrame();
}

void ScriptCallsHostByHand(benchmark::State& state, const Call& call)
{
    auto* shop = new Shop;
    lua_State* L = byhand::Open(shop);
    if (luaL_dostring(L, Loop(call).c_str()))
        state.SkipWithError(lua_tostring(L, -1));
    for (auto _ : state) {
        // lua_call takes the function off the stack, so a copy is called and the first one stays
        // for the next round.
        lua_pushvalue(L, -1);
        lua_call(L, 0, 0);
    }
    lua_close(L);
    state.SetItemsProcessed(state.iterations() * kLoop);
    DestroyNow(shop);
    Graveyard::EndOfFrame();
}

constexpr const char* kHandler = "return function(a, b, text) return a + b + #text end";

void HostCallsScript(benchmark::State& state, const LuaApi& machine)
{
    LuaState lua(machine);
    Script handler = lua.Run(kHandler, "=bench")[0].To<Script>();
    int sum = 0;
    // The handler adds 1 + 2.5 + 4, the length of "text"; the 7.5 then comes back as an int.
    for (auto _ : state)
        sum += handler->Invoke<int>(1, 2.5, std::string_view("text"));
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations());
}

int Traceback(lua_State* L)
{
    luaL_traceback(L, L, lua_tostring(L, 1), 1);
    return 1;
}

void HostCallsScriptByHand(benchmark::State& state)
{
    lua_State* L = luaL_newstate();
    luaL_openlibs(L);
    if (luaL_dostring(L, kHandler))
        state.SkipWithError(lua_tostring(L, -1));
    // luaL_ref takes the function off the stack and keeps it in the registry under a number.
    int handler = luaL_ref(L, LUA_REGISTRYINDEX), sum = 0;
    for (auto _ : state) {
        lua_pushcfunction(L, Traceback);
        lua_rawgeti(L, LUA_REGISTRYINDEX, handler);
        lua_pushinteger(L, 1);
        lua_pushnumber(L, 2.5);
        lua_pushlstring(L, "text", 4);
        // The stack is Traceback, handler and three arguments, so -5 is Traceback, which adds the
        // call stack to an error's message.
        if (lua_pcall(L, 3, 1, -5))
            state.SkipWithError(lua_tostring(L, -1));
        sum += int(lua_tointeger(L, -1));
        // Removes the result and Traceback, or the stack would grow with every round.
        lua_settop(L, 0);
    }
    benchmark::DoNotOptimize(sum);
    lua_close(L);
    state.SetItemsProcessed(state.iterations());
}

// A client as the tests of the host have it.
struct Client : LuaHostTest {
    using LuaHostTest::Host, LuaHostTest::Launch, LuaHostTest::Pack;
    // The base class wants a body, but here it serves only for its host and its helpers.
    void TestBody() override {}
};

// Compiled, as the content tool packs them: a table of the game's configuration, 10 kB.
std::string Module()
{
    // A script writes the source of a table with 230 rows, compiles it and returns the bytes
    // without debug information.
    return LuaState()
        .Run(R"(
        local rows = {}
        for i = 1, 230 do rows[i] = ("t[%d] = { id = %d, name = 'item %d', price = 0.5 }"):format(i, i, i) end
        return string.dump(loadstring("local t = {} " .. table.concat(rows, " ") .. " return t"), true))",
             "=bench")[0]
        .To<std::string>();
}
constexpr int kModules = 2000;

void RequireAll(benchmark::State& state)
{
    Client client;
    std::map<std::string, std::string> modules{{"launch", "requireall()"}};
    // Counting from 10,000 gives all names the same length, module10000 to module11999.
    for (int i = 0; i < kModules; ++i)
        modules["module" + std::to_string(10'000 + i)] = Module();
    client.Pack(modules);
    client.Launch(); // the files are in memory from now on
    // A static switch: on or off for this run, and on again at the end for whatever runs later.
    RequireAllPreLoader::s_OpenPreLoad = state.range(0);
    for (auto _ : state) {
        state.PauseTiming();
        // The old machine goes while the timer stands still, so only making the new one is
        // measured.
        client.Host().DestroyLuaState();
        state.ResumeTiming();
        client.Host().CreateLuaState(false);
    }
    RequireAllPreLoader::s_OpenPreLoad = true;
}
BENCHMARK(RequireAll)->ArgName("preloader")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// What the machine itself takes for the same modules: their bytes lie in memory, in the clear.
void RequireAllByHand(benchmark::State& state)
{
    const std::string module = Module();
    for (auto _ : state) {
        lua_State* L = luaL_newstate();
        luaL_openlibs(L);
        lua_newtable(L);
        for (int i = 1; i <= kModules; ++i) {
            if (luaL_loadbuffer(L, module.data(), module.size(), "=bench") || lua_pcall(L, 0, 1, 0))
                state.SkipWithError(lua_tostring(L, -1));
            // Keeps each module's table alive under its number, as loaded modules would be, and
            // empties the stack for the next one.
            lua_rawseti(L, -2, i);
        }
        state.PauseTiming();
        lua_close(L);
        state.ResumeTiming();
    }
}
BENCHMARK(RequireAllByHand)->Name("RequireAll/byhand")->Unit(benchmark::kMillisecond);

void Recreate(benchmark::State& state)
{
    Client client;
    // The 10,000 small tables make each machine heavy, so that one left behind would show clearly
    // in the heap.
    client.Launch("AppLuaProxy.OnUpdate(function() end) kept = {} for i = 1, 10000 do kept[i] = { i } end");
    auto recreate = [&](int times) {
        while (times-- > 0)
            client.Host().CreateLuaState(true);
        return double(mallinfo2().uordblks) / 1024;
    };
    // Ten new machines come first, so that what is allocated once and kept is already in the
    // starting value.
    const double before = recreate(10);
    for (auto _ : state)
        state.counters["left_kB"] = recreate(100) - before;
}
// One iteration is already 100 machines; more would add their remains to the same number.
BENCHMARK(Recreate)->Name("Recreate100Times")->Iterations(1)->Unit(benchmark::kMillisecond);

// The constant is there for its initializer, which runs before main and so registers the
// benchmarks in time. s_Calls stands above it in the same file and is therefore ready.
const bool s_Registered = [] {
    for (const Call& call : s_Calls) {
        const std::string name = std::string("ScriptCallsHost/") + call.name;
        benchmark::RegisterBenchmark((name + "/byhand").c_str(), ScriptCallsHostByHand, call);
        // RegisterBenchmark keeps copies of its arguments; std::cref makes it keep a reference to
        // the machine's table instead.
        benchmark::RegisterBenchmark((name + "/LuaJIT").c_str(), ScriptCallsHost, std::cref(LuaJit()), call);
        benchmark::RegisterBenchmark((name + "/Lua5.3").c_str(), ScriptCallsHost, std::cref(Lua53()), call);
    }
    benchmark::RegisterBenchmark("HostCallsScript/byhand", HostCallsScriptByHand);
    benchmark::RegisterBenchmark("HostCallsScript/LuaJIT", HostCallsScript, std::cref(LuaJit()));
    benchmark::RegisterBenchmark("HostCallsScript/Lua5.3", HostCallsScript, std::cref(Lua53()));
    return true;
}();

} // namespace
