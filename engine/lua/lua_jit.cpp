// The game's script machine: LuaJIT.
#include "engine/lua/lua_api.h"

#include <luajit-2.1/lua.hpp>

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <stdexcept>

namespace {

constexpr const char* kName = "LuaJIT";
constexpr int kWideInteger = 10;                 // type of its 64-bit integers, which scripts also write as 1LL
constexpr int64_t kMostExact = int64_t(1) << 53; // plain numbers hold every whole one up to here

// - No function of the interface makes a wide integer: two halves are put together here.
// - Scripts are the game's own and trusted: this is no sandbox, they have io, os and package.loadlib. Taken away is
//   only what lets a slip end the process: the library for C data, and finalizers (newproxy), which may run inside any
//   host function that makes a value, outside every protected call.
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
    jit.off()
    jit.on = jit.off
)lua";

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
