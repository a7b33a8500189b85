// The machine of the game-native runtime: Lua 5.3, its names changed at build time so that it can live beside LuaJIT.
#include "engine/lua/lua_api.h"

#include "lua53_names.h" // made by the build: #define lua_gettop rt53_lua_gettop…

#include <lua5.3/lua.hpp>

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <stdexcept>

namespace {

constexpr const char* kName = "Lua 5.3";
constexpr int kWideInteger = 100; // no type: all its integers are wide

// A finalizer of a script may run inside any host function that makes a value, outside every protected call, where an
// error ends the process: it is kept inside.
constexpr const char* kStart = R"lua(
    local pcall, rawget, rawset, type = pcall, rawget, rawset, type
    local safe = setmetatable({}, { __mode = "k" })
    local function guarded(set)
        return function(value, meta)
            local finalize = type(meta) == "table" and rawget(meta, "__gc")
            if type(finalize) == "function" and not safe[finalize] then
                local function finalizer(object) pcall(finalize, object) end
                safe[finalizer] = true
                rawset(meta, "__gc", finalizer)
            end
            return set(value, meta)
        end
    end
    setmetatable, debug.setmetatable = guarded(setmetatable), guarded(debug.setmetatable)
    getmetatable(io.stdout).__metatable = "FILE*" -- files have finalizers too
)lua";

int PushTools(lua_State*)
{
    return 0;
}

size_t Length(lua_State* L, int i)
{
    return lua_rawlen(L, i);
}

bool ToWhole(lua_State* L, int i, int64_t& to)
{
    int fits = 0;
    to = lua_tointegerx(L, i, &fits);
    return fits != 0;
}
bool IsWhole(lua_State* L, int i)
{
    return lua_isinteger(L, i) != 0;
}
void PushWhole(lua_State* L, int64_t value)
{
    lua_pushinteger(L, value);
}

} // namespace

#include "engine/lua/lua_machine.inc"

namespace tessel {

const LuaApi& Lua53()
{
    return s_Api;
}

} // namespace tessel
