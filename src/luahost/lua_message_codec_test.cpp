/*
 * Checks the message codec from both ends: Lua table literals are encoded to bytes, the bytes are
 * decoded into other tables, and the fields or the logged reasons are compared. The fixture owns
 * one Lua machine with three message definitions and gathers error lines in a string, which tests
 * empty before they look for a new reason. Sale and OldSale share some field numbers, so one can
 * be read as the other. Broken input is made by cutting or altering good bytes.
 */
#include "src/luahost/lua_message_codec.h"

#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"

#include <gmock/gmock.h>

using namespace tessel;
using testing::HasSubstr;

namespace {

class LuaMessages : public testing::Test {
protected:
    LuaMessages()
    {
        // The handler captures this and the log's list is static, so the destructor has to clear
        // it before m_Errors goes.
        BaseUtil::LogHelper::LogError.Add([this](std::string_view line) { m_Errors += line; });
        // Must come before the script below, which calls the DefineMessage that this installs.
        LuaMessageCodec::Install(m_Lua);
        m_Lua.Run(R"(
            DefineMessage('Item', { { 1, 'id', 'int64' }, { 2, 'count', 'int32' } })
            DefineMessage('Sale', { { 1, 'shop', 'text' }, { 2, 'open', 'bool' }, { 3, 'items', 'Item[]' }, { 4, 'rate', 'float' },
                                    { 5, 'exact', 'double' }, { 6, 'prices', 'int32[]' }, { 7, 'next', 'Sale' } })
            DefineMessage('OldSale', { { 1, 'shop', 'text' }, { 7, 'next', 'OldSale' }, { 9, 'owner', 'text' } })
        )",
                  "=test");
    }
    ~LuaMessages() override { BaseUtil::LogHelper::LogError.Clear(); }

    // The code is put behind "return ", so it has to be one expression; statements need a function
    // that is called on the spot.
    Script Table(const std::string& code) { return m_Lua.Run("return " + code, "=test")[0].To<Script>(); }
    std::string Encode(const std::string& name, const std::string& code, int32_t key = 3000)
    {
        std::string bytes;
        // A refusal gives "", whatever had been written to bytes by then.
        return LuaMessageCodec::LuaToStream(m_Lua, Table(code), name, false, key, bytes) ? bytes : "";
    }
    // No complain is passed, so the reason for a refusal goes to the log and ends up in m_Errors.
    // The caller sees the decoded fields through its own handle to the table.
    bool Decode(const std::string& name, std::string_view bytes, Script to, int32_t key = 3000)
    {
        return LuaMessageCodec::LuaFromStream(m_Lua, to, bytes, name, false, key);
    }

    LuaState m_Lua;
    std::string m_Errors;
};

TEST_F(LuaMessages, ComeBackAsTheyWere)
{
    // The values are picked to show losses: 9007199254740993 is 2^53 + 1, which a double cannot
    // hold, and 0.1 would change in a float while 0.5 would not. The shop comes only through
    // __index, and 'b\0c' must keep its length of 3.
    const std::string bytes = Encode("Sale", R"(setmetatable({ clsid = 3000, open = false, rate = 0.5, exact = 0.1,
        items = { { id = 9007199254740993LL, count = -2147483648 }, {} }, prices = { 1, -1, 300 }, next = { shop = 'b\0c' } },
        { __index = { shop = 'Corner' } }))");
    // The field kept is in no definition; it must survive, as decoding adds to the table and does
    // not empty it.
    Script sale = Table("{ kept = 1 }");
    ASSERT_TRUE(Decode("Sale", bytes, sale)) << m_Errors;
    m_Lua.SetGlobal("sale", sale);
    EXPECT_EQ(m_Lua
                  .Run(R"(
        return table.concat({ sale.kept, sale.shop, tostring(sale.open), sale.rate, sale.exact, tostring(sale.items[1].id),
            sale.items[1].count, #sale.items, table.concat(sale.prices, '/'), #sale.next.shop, tostring(sale.next.open) }, ' '))",
                       "=test")[0]
                  .To<std::string>(),
              "1 Corner false 0.5 0.1 9007199254740993LL -2147483648 2 1/-1/300 3 nil");
    EXPECT_EQ(m_Errors, "");
}

TEST_F(LuaMessages, OldAndNewSidesUnderstandEachOther)
{
    // Sale has no field 9, so nothing in the bytes may overwrite this owner.
    Script old = Table("{ owner = 'Ann' }");
    EXPECT_TRUE(Decode(
        "OldSale",
        Encode("Sale", "{ shop = 'x', open = true, prices = { 28 }, rate = 1, exact = 2, next = { shop = 'y' } }"),
        old));
    EXPECT_EQ(old->Get("shop").To<std::string>(), "x");
    const Script next = old->Get("next").To<Script>(); // behind what it does not know
    ASSERT_TRUE(next);
    EXPECT_EQ(next->Get("shop").To<std::string>(), "y");
    EXPECT_EQ(old->Get("owner").To<std::string>(), "Ann");
    EXPECT_TRUE(Decode("Sale", "", old)); // no bytes: no fields
}

TEST_F(LuaMessages, EveryRefusalHasItsReason)
{
    struct Case {
        std::string name, code, reason;
    };
    // Each value lies just outside a rule: 2147483648 is one more than the largest int32, 1.5 is
    // not whole, and 1100000 letters exceed 1048576 bytes. The table that is its own next would
    // nest without end, so the limit of levels has to stop it.
    for (auto& [name, code, reason] : std::vector<Case>{
             {"Nothing", "{}", "LuaState.LuaToStream, encode error the message 'Nothing' is not defined"},
             {"Item", "{ count = 'x' }", "encode error Item.count does not take text"},
             {"Item", "{ count = 2147483648 }", "encode error Item.count does not take 2147483648; it is int32"},
             {"Sale", "{ items = { { count = 1.5 } } }", "encode error Item.count does not take number"},
             {"Sale", "(function() local s = {} s.next = s return s end)()", "encode error Sale: more than 16 levels"},
             {"Sale", "{ shop = ('x'):rep(1100000) }", "encode error Sale: more than 1048576 bytes"},
             {"Sale", "setmetatable({}, { __index = function() error('raised') end })",
              "LuaState.LuaToStream, pcall LuaEncodeMessage fail, Sale, "}}) {
        // Without this, a reason left from an earlier case could satisfy the check.
        m_Errors.clear();
        EXPECT_EQ(Encode(name, code), "");
        EXPECT_THAT(m_Errors, HasSubstr(reason));
    }
    try {
        m_Lua.Run("DefineMessage('Bad', { { 1, 'prices', 'integer[]' } })", "=test");
        FAIL();
    } catch (const ScriptError& error) {
        EXPECT_THAT(error.what(), HasSubstr("DefineMessage Bad, prices: 'integer' is no type: types are bool, int32"));
    }
    // Two fields may not share a number, and in the next line a field may not lack one.
    EXPECT_THROW(m_Lua.Run("DefineMessage('Bad', { { 1, 'a', 'text' }, { 1, 'b', 'text' } })", "=test"), ScriptError);
    EXPECT_THROW(m_Lua.Run("DefineMessage('Bad', { { 'a', 'text' } })", "=test"), ScriptError);
}

TEST_F(LuaMessages, WhatIsLeftOutIsToldOnce)
{
    std::string told;
    // Kept in a variable because Remove needs the same delegate again. It refers to told, so it
    // must be removed before the test ends.
    const Delegate<void(const LogEntry&)> hear([&](const LogEntry& entry) { told += entry.m_Text + "\n"; });
    Log::s_OnEntry.Add(hear);
    for (int times = 0; times < 3; ++times)
        Encode("Sale",
               "{ clsid = 1, _own = 2, done = print, shpo = 'x', items = { { id = 1, cuont = 2 }, { id = 2 } } }");
    // Three encodings give one line for each unknown field, and Item's comes before that of the
    // Sale around it. Nothing is told of clsid, _own or the function done. The exchange also
    // empties told for the next part.
    EXPECT_EQ(std::exchange(told, ""), "The message Item has no field \"cuont\"; did you mean \"count\"?\n"
                                       "The message Sale has no field \"shpo\"; did you mean \"shop\"?\n");
    // Here a list and named fields are swapped, which is told but does not stop the sending. The
    // empty prices fits either shape, so it must not be mentioned.
    Encode("Sale", "{ items = { id = 1 }, next = { { shop = 'x' } }, prices = {} }");
    Log::s_OnEntry.Remove(hear);
    EXPECT_THAT(told, testing::AllOf(HasSubstr("Sale.items is sent: it takes a list"),
                                     HasSubstr("message Sale is sent: it takes named fields"),
                                     testing::Not(HasSubstr("prices"))));
}

TEST_F(LuaMessages, BrokenBytesAreRefused)
{
    const std::string good =
        Encode("Sale", "{ shop = 'abc', items = { { id = 5 } }, exact = 2, next = { shop = 'x' } }");
    struct Case {
        std::string bytes;
        int32_t key;
        std::string reason;
    };
    // The first case changes only the expected key, the second only the first byte, which holds
    // the format. The others append to a complete message, so the reader gets through all good
    // fields before it meets the fault.
    for (auto& [bytes, key, reason] :
         std::vector<Case>{{good, 3001, "decode error it is message 3000, not 3001"},
                           {"\x02" + good.substr(1), 3000, "format 2 is not known"},
                           {good + std::string("\x08\x01", 2), 3000, "Sale.shop comes in form 0"},
                           {good + "\x0b\x7f", 3000, "it ends too early"},
                           {good + std::string(11, '\xff'), 3000, "a number is too long"}}) {
        m_Errors.clear();
        EXPECT_FALSE(Decode("Sale", bytes, Table("{}"), key));
        EXPECT_THAT(m_Errors, HasSubstr(reason));
    }
    // Cut or changed anywhere, it is read or refused, and nothing else happens.
    for (size_t i = 0; i < good.size(); ++i) {
        // The result is not checked, because a cut may still be readable: at i = 0 nothing is
        // left, and no bytes are a valid message.
        Decode("Sale", good.substr(0, i), Table("{}"));
        std::string changed = good;
        // The mask is not zero, so the byte is different every time.
        changed[i] = static_cast<char>(changed[i] ^ 0x5b);
        Decode("Sale", changed, Table("{}"));
    }
    // Neither reading nor refusing may leave values on the machine's stack, even when decoding
    // stops midway.
    EXPECT_EQ(m_Lua.StackHeight(), 0);
    // Scripts can get at addresses; they read nothing through them.
    EXPECT_THAT(m_Lua
                    .Run("local x = 1 local at = debug.upvalueid(function() return x end, 1) "
                         "return select(2, LuaDecodeMessage('Sale', true, 3000, at, 1000000, {}))",
                         "=test")[0]
                    .To<std::string>(),
                HasSubstr("does not take these arguments"));
}

} // namespace
