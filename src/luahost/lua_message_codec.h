// The codec of messages that scripts define: a table becomes bytes by the fields that its name has, and back.
//
//   DefineMessage("Sale", { { 1, "shop", "text" }, { 2, "prices", "int32[]" }, { 3, "buyer", "Player" } })
//
// Types: bool, int32, int64, float, double, text (any bytes), the name of another message, and lists of each with "[]".
// The number of a field stays with it for ever: that is how an old and a new side understand each other. The bytes are
// described in the source.
#pragma once
#include "engine/lua/lua_state.h"

#include <functional>
#include <string>
#include <string_view>

struct LuaMessageCodec {
    // Gives the machine "DefineMessage", "LuaEncodeMessage" and "LuaDecodeMessage" over a new store of definitions,
    // which ends with it.
    static void Install(tessel::LuaState& lua);

    // False when the message cannot be encoded or decoded; the reason is logged. `key`: the class id of the message.
    static bool LuaToStream(tessel::LuaState& lua, const tessel::Script& table, const std::string& name, bool encrypt,
                            int32_t key, std::string& to);
    // `complain` hears the reason in place of the log: a server can send nonsense faster than anybody reads.
    using Complain = std::function<void(const std::string&)>;
    static bool LuaFromStream(tessel::LuaState& lua, const tessel::Script& table, std::string_view bytes,
                              const std::string& name, bool encrypt, int32_t key, const Complain& complain = nullptr);
};
