// What scripts see of this folder.
#include "src/net/transport/register.h"

#include "engine/lua/lua_state.h"

#include <gtest/gtest.h>

TEST(RegisterNetTransport, ScriptsBuildTokensAndAddresses)
{
    // The classes must be described before ExportAll, which can hand to Lua only what is known by
    // then.
    BaseUtil::RegisterNetTransport();
    tessel::LuaState lua;
    lua.ExportAll();
    // Copies the classes into the globals, so that the expressions below can leave out the
    // BaseUtil prefix.
    lua.Run("for name, class in pairs(BaseUtil) do _G[name] = class end", "=test");
    // Each row pairs a Lua expression with the text that tostring makes of its result. The serial
    // 65538 comes back as 2, its lowest 16 bits. Comparing with a string or another class gives
    // false and raises no error, whereas a nil stream does raise one: pcall then returns false
    // first, and tostring ignores the message after it.
    const std::pair<const char*, const char*> lines[] = {
        {"NetToken.New()", "type TOKEN_UNKNOW, desc "},
        {"NetToken.New(NetTokenType.TOKEN_GAME, 'gam', 7)", "type TOKEN_GAME, desc gam0007"},
        {"NetToken.New(NetTokenType.TOKEN_CLIENT, 3, 42).serial", "3"},
        {"NetToken.New():CtorFromSvr(NetTokenType.TOKEN_ROOM, 'rom', 1):TokenDesc():sub(1, 7)", "rom0001"},
        {"NetToken.NewBySerial(1, 65538, 3).serial", "2"},
        {"NetToken.New():Equals('a token')", "false"},
        {"NetAddrInfo.New('a'):Equals('a')", "false"},
        {"NetAddrInfo.New('a'):Equals(NetToken.New())", "false"},
        {"NetToken.NewBySerial(1, 2, 3):Equals(NetToken.New(NetToken.NewBySerial(1, 2, 3)))", "true"},
        {"NetToken.New():IsType(NetTokenType.IntToEnum(-1))", "true"},
        {"NetAddrInfo.New()", "host , port 0, protocol TCP"},
        {"NetAddrInfo.New3('a', 80, NetworkProtocol.KCP)", "host a, port 80, protocol KCP"},
        {"NetAddrInfo.New2('a', 80):Equals(NetAddrInfo.New('a', 80, NetworkProtocol.WebSocket))", "false"},
        {"NetAddrInfo.New('a').IsEmpty", "true"},
        {"pcall(NetToken.ToStream, NetToken.New(), nil)", "false"},
        {"pcall(NetToken.FromStream, NetToken.New(), nil)", "false"},
        {"NetState.Way() == NetState.WayType.LocalArea", "true"},
    };
    for (auto& [expression, text] : lines) {
        lua.Run("result = tostring(" + std::string(expression) + ")", "=test");
        // One Lua state serves all rows, so the expression is printed to tell which one failed.
        EXPECT_EQ(lua.Global("result").To<std::string>(), text) << expression;
    }
}
