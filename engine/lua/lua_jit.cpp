// The game's script machine: LuaJIT.
#include "engine/lua/lua_api.h"

#include <luajit-2.1/lua.hpp>

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <pthread.h>
#include <stdexcept>

namespace {

constexpr const char* kName = "LuaJIT";
constexpr int kWideInteger = 10;                 // type of its 64-bit integers, which scripts also write as 1LL
constexpr int64_t kMostExact = int64_t(1) << 53; // plain numbers hold every whole one up to here

// - No function of the interface makes a wide integer: two halves are put together here.
// - Scripts are the game's own and trusted: this is no sandbox, they have io, os and package.loadlib. Taken away is
//   only what lets a slip end the process: the library for C data, and finalizers (newproxy), which may run inside any
//   host function that makes a value, outside every protected call.
// - The machine watches its own stack, and not the thread's. Coroutines inside coroutines and functions for gsub
//   take much of that: they have their limits here.
// - The machine's compiler stays off: the release that Debian 12 has crashes on traces of ordinary scripts, and gives
//   wrong results on others.
constexpr const char* kStart = R"lua(
    local high_one = 4294967296LL
    local registry = debug.getregistry()
    registry["tessel.wide"] = function(high, low) return high * high_one + low end
    registry["tessel.ffi"] = package.loaded.ffi -- the machine itself needs it to the end
    package.loaded.ffi, package.preload.ffi, newproxy = nil, nil, nil
    getmetatable(io.stdout).__metatable = "FILE*" -- files have finalizers too
    package.searchers = package.loaders

    local check_level
    check_level, string.gsub = ...
    local create, resume, running, wrap = coroutine.create, coroutine.resume, coroutine.running, coroutine.wrap
    local error, find, type, levels = error, string.find, type, setmetatable({}, { __mode = "k" })
    function coroutine.resume(co, ...)
        if type(co) == "thread" then
            local level = (levels[running()] or 0) + 1
            check_level(level)
            levels[co] = level
        end
        return resume(co, ...)
    end
    local enter = coroutine.resume
    local function finish(good, ...)
        if good then return ... end
        local text = ...
        error(text, type(text) == "string" and not find(text, "stack overflow", 1, true) and 2 or 0)
    end
    function coroutine.wrap(body)
        if type(body) ~= "function" then return wrap(body) end
        local co = create(body)
        return function(...) return finish(enter(co, ...)) end
    end

    jit.off()
    jit.on = jit.off
)lua";

// An error with the line of the script that goes too deep.
int FailDeep(lua_State* L)
{
    lua_Debug frame;
    int level = 1;
    while (lua_getstack(L, level, &frame) && lua_getinfo(L, "S", &frame) &&
           !std::strcmp(frame.source, tessel::kOwnChunk))
        ++level;
    luaL_where(L, level);
    lua_pushliteral(L, "stack overflow");
    lua_concat(L, 2);
    return lua_error(L);
}

int CheckCoroutines(lua_State* L)
{
    return lua_tointeger(L, 1) > 190 ? FailDeep(L) : 0;
}

// Scripts leave a quarter of their thread's stack to the host's functions that they call.
const void* FindStackLimit()
{
    void* end = nullptr;
    size_t size = 0;
    pthread_attr_t thread;
    if (pthread_getattr_np(pthread_self(), &thread) == 0) {
        pthread_attr_getstack(&thread, &end, &size);
        pthread_attr_destroy(&thread);
    }
    return static_cast<char*>(end) + size / 4;
}

int Substitute(lua_State* L) // gsub, which is our upvalue: each call takes 8 KB
{
    thread_local const void* const limit = FindStackLimit();
    return __builtin_frame_address(0) < limit ? FailDeep(L) : lua_tocfunction(L, lua_upvalueindex(1))(L);
}

int PushTools(lua_State* L)
{
    lua_pushcfunction(L, CheckCoroutines);
    lua_getglobal(L, "string");
    lua_getfield(L, -1, "gsub");
    lua_pushcclosure(L, Substitute, 1);
    lua_replace(L, -2);
    return 2;
}

size_t Length(lua_State* L, int i)
{
    return lua_objlen(L, i);
}

bool ToWhole(lua_State* L, int i, int64_t& to)
{
    const double number = lua_tonumber(L, i);
    if (!(number >= -0x1p63 && number < 0x1p63))
        return false;
    to = static_cast<int64_t>(number);
    return static_cast<double>(to) == number;
}
bool IsWhole(lua_State* L, int i)
{
    const double number = lua_tonumber(L, i);
    return number >= double(-kMostExact) && number <= double(kMostExact) &&
           static_cast<double>(static_cast<int64_t>(number)) == number;
}

void PushWhole(lua_State* L, int64_t value)
{
    if (value >= -kMostExact && value <= kMostExact)
        return lua_pushnumber(L, static_cast<double>(value));
    lua_getfield(L, LUA_REGISTRYINDEX, "tessel.wide");
    lua_pushnumber(L, static_cast<double>(value >> 32));
    lua_pushnumber(L, static_cast<double>(value & 0xffffffff));
    lua_call(L, 2, 1);
}

} // namespace

#include "engine/lua/lua_machine.inc"

namespace tessel {

const LuaApi& LuaJit()
{
    return s_Api;
}

} // namespace tessel
