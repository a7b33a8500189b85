// How tests run scripts, in whichever machine.
#pragma once
#include "engine/data/json.h"
#include "engine/lua/lua_state.h"

#include <gtest/gtest.h>

namespace tessel {

// What `code` returns first: a text as it is, nothing as "", all else as JSON. An error fails the test.
inline std::string RunScript(LuaState& machine, const std::string& code)
{
    try {
        const List results = machine.Run(code, "=test");
        const Value result = results.empty() ? Value() : results[0];
        return result.IsNone() || result.Kind() == ValueKind::Text ? result.To<std::string>() : Json::Write(result);
    } catch (const ScriptError& error) {
        ADD_FAILURE() << error.what();
        return "";
    }
}

// The error that `code` ends with, or "".
inline std::string ErrorOf(LuaState& machine, const std::string& code)
{
    try {
        machine.Run(code, "=test");
        return "";
    } catch (const ScriptError& error) {
        return error.what();
    }
}

} // namespace tessel
