/*
 * Tests the script-driven caller from the script's side, with a real script machine and center and
 * a FakeConnection in place of the server. The fixture launches kScript, whose Game functions note
 * what they are told in the global trace. A test runs script code through NotesOf, which also
 * steps the center once and returns the new notes, and plays the server with Receive. What went
 * out is read from the connection's TakeSent.
 */
#include "src/net/message/net_caller_lua.h"

#include "src/luahost/lua_host_test_base.h"
#include "src/net/message/caller_test_base.h"
#include "src/net/message/register.h"
#include "src/net/transport/register.h"

using namespace BaseUtil;

namespace {

// HandleCallEnd fails on purpose: each synchronous call that ends shows that a script error does
// not keep HandleCallDone from coming. HandleConnectDone calls GainAuth, which calls wait for.
// HandlePush reads msg.clsid, a field of the table from CreateMessage, while HandleCallBegin reads
// msg.CLSID, a property of the host message.
constexpr const char* kScript = R"(
    DefineMessage('Question', { { 1, 'text', 'text' } })
    DefineMessage('News', { { 1, 'text', 'text' } })
    local Kind, Caller = BaseUtil.LuaEventType, BaseUtil.NetCallerLua
    Caller.RegisterEvents(3000, Kind.LMT_CallRequestEvent, false, true, 'Question')
    Caller.RegisterEvents(3001, Kind.LMT_CallReplyEvent, false, true, 'News')
    Caller.RegisterEvents(3002, Kind.LMT_SvrPushEvent, false, true, 'News')
    Caller.RegisterEvents(3003, Kind.LMT_CliPushEvent, false, false, 'News')
    Caller.BindStaticFunc({ CreateMessage = function(id) if id ~= 3009 then return { clsid = id } end end })

    trace = {}
    local function note(...) trace[#trace + 1] = table.concat({ ... }, ' ') end
    Game = {}
    Game.__index = Game
    function Game.New(class, host) game = setmetatable({ host = host }, class) host:Bind(game) end
    function Game:Init() self.host:Base_Init() end
    function Game:Reset(why) self.host:Base_Reset(why) end
    function Game:Dispose() note('disposed') end
    function Game:HandleConnectDone() self.host:Base_HandleConnectDone() self.host:GainAuth() end
    function Game:HandleConnectClosed(why) self.host:Base_HandleConnectClosed(why) note('closed', why) end
    function Game:HandlePush(msg) note('push', msg.clsid, msg.text) end
    function Game:HandleCallBegin(msg) note('begin', msg.CLSID, msg.flag) end
    function Game:HandleCallEnd() error('scripts fail sometimes') end
    function Game:HandleReceiveDone() end
    function Game:HandleCallDone(id, result, reply) note('done', id, result, reply and reply.text or 'nothing') end
    BaseUtil.NetCallCenter.GetInstance():AddCallerLua(Game, 'game')
)";

// The using makes Install nameable from outside. &Open::Install is still a pointer to a member of
// NetCaller, so it can be applied to any caller, not just to an Open.
struct Open : NetCaller {
    using NetCaller::Install;
};

class NetCallerLuaTest : public LuaHostTest {
protected:
    NetCallerLuaTest() : m_Center(*NetCenter::Instance())
    {
        // Both registrations come before Launch, because kScript uses the BaseUtil classes as soon
        // as it runs.
        RegisterNetTransport();
        RegisterNetMessage();
        m_Center.NTSync().Adopt();
        EXPECT_EQ(Launch(kScript), "null");
        m_Conn = std::make_shared<FakeConnection>(m_Center.Context());
        auto caller = m_Center.CallCenter().GetCaller("game");
        (*caller.*&Open::Install)(m_Conn);
        // Game:Init calls Base_Init, which registers the push handlers; without it the pushes in
        // these tests would find none.
        caller->Init();
    }
    void TearDown() override { m_Center.DestroySingleton(); }

    // What the script notes meanwhile.
    std::string NotesOf(const std::string& code)
    {
        // The code runs before the update, so the notes of both come back together. Empty code
        // just steps one frame.
        Run(code);
        m_Center.Update(tick_t(true));
        return Run("local all = table.concat(trace, ', ') trace = {} return all");
    }
    // Plays the server: each message carries the text 'rain', and a serial other than 0 names the
    // call it answers. It is handled in the next update, not here.
    void Receive(int32_t clsid, uint32_t ack, uint32_t seq, uint32_t serial = 0)
    {
        auto msg = NetMessageFactory::CreateMessage(clsid);
        dynamic_cast<LuaEvent&>(*msg).Encode(Lua().Run("return { text = 'rain' }", "=test")[0].To<tessel::Script>());
        m_Conn->Receive(msg, ack, seq, serial);
    }

    NetCenter& m_Center;
    std::shared_ptr<FakeConnection> m_Conn;
};

TEST_F(NetCallerLuaTest, CallsAndPushesAreTables)
{
    EXPECT_EQ(NotesOf("game.host:Call({ clsid = 3000, flag = 7, text = 'weather?' }, 42, true, 1000)"), "begin 3000 7");
    // The first reliable message and the first call: nothing received yet, so 0, then sequence 1
    // and serial 1. The reply below has serial 1 to match.
    EXPECT_THAT(m_Conn->TakeSent(), testing::ElementsAre(FakeConnection::Sent{3000, 0, 1, 1}));
    EXPECT_THAT(TakeDebug(), testing::HasSubstr("BaseUtil.NetCallerLua(game).SendEventNT pack "));
    Receive(3001, 1, 1, 1);
    Receive(3002, 1, 2);
    // Both arrive in one frame, as the script's HandleCallDone does not hold up the next message.
    // The failing HandleCallEnd has not stopped the result either.
    EXPECT_EQ(NotesOf(""), "done 42 0 rain, push 3002 rain");
    Receive(3002, 1, 3);
    // The new handler replaces the one from Base_Init for this type and gets the host message
    // itself, hence CLSID. The push received before is still queued when it is registered.
    EXPECT_EQ(NotesOf("game.host:RegisterPushHandler('LuaSvrPushEvent', function(msg) trace[1] = msg.CLSID end)"),
              "3002");
    EXPECT_EQ(NotesOf("game.host:Push({ clsid = 3003, text = 'hello' })"), "");
    // 3 is the sequence of the last message received. 3003 is registered as unreliable and is no
    // call, so the other two stay 0.
    EXPECT_THAT(m_Conn->TakeSent(), testing::ElementsAre(FakeConnection::Sent{3003, 3, 0, 0}));
}

TEST_F(NetCallerLuaTest, WhatCannotBeSentEndsAtOnce)
{
    // No "begin" is noted in these cases, since the call fails before SendCallRequest. -7 is
    // CreateMessageFailed: 3002 exists but is not a request, and 4000 is not registered.
    EXPECT_EQ(NotesOf("game.host:Call({ clsid = 3002 }, 1, true, 1000)"), "done 1 -7 nothing") << "no request";
    EXPECT_EQ(NotesOf("game.host:Call({ clsid = 4000 }, 2, true, 1000)"), "done 2 -7 nothing") << "no message at all";
    // -8 is EncodeMessageFailed: the field asks for a text and gets a table.
    EXPECT_EQ(NotesOf("game.host:Call({ clsid = 3000, text = {} }, 3, true, 1000)"), "done 3 -8 nothing");
    EXPECT_EQ(NotesOf("game.host:Push({ clsid = 3002 })"), "") << "only servers send it";
    EXPECT_THAT(m_Conn->TakeSent(), testing::IsEmpty());
    for (const char* none :
         {"game.host:Push(nil)", "game.host:Call(nil, 4, true, 1000)", "BaseUtil.LuaPushEvent.New(nil)"})
        EXPECT_NE(ErrorOf(none), "") << none;
}

TEST_F(NetCallerLuaTest, CallsEndAlsoWhenTheirReplyCannotBeMade)
{
    // Replaces the shared CreateMessage after the fixture has bound its own. The reply arrives,
    // but there is no table to decode it into, so the call ends with -7 and without a reply.
    NotesOf("BaseUtil.NetCallerLua.BindStaticFunc({ CreateMessage = function() error('no such message') end })"
            " game.host:Call({ clsid = 3000 }, 42, true, 1000)");
    Receive(3001, 1, 1, 1);
    EXPECT_EQ(NotesOf(""), "done 42 -7 nothing");
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("no such message"));
}

TEST_F(NetCallerLuaTest, ReceivesNothingWithoutTheFunctionsForIt)
{
    // They are set to false and not nil, because nil would let the lookup go on to the class Game
    // and find its functions there. Bind skips what is not a function.
    NotesOf("game.HandlePush, game.HandleCallDone = false, false game.host:Bind(game)"
            " game.host:Call({ clsid = 3000, flag = 7 }, 42, true, 1000)");
    Receive(3002, 1, 1);
    Receive(3001, 1, 2, 1);
    EXPECT_EQ(NotesOf(""), "");
    const std::string log = TakeComplaints();
    EXPECT_THAT(log, testing::HasSubstr("NetCallerLua(game).HandlePush not find func, msg News, "));
    EXPECT_THAT(log, testing::HasSubstr("NetCallerLua(game).HandleCallDone not find func, call "));
}

TEST_F(NetCallerLuaTest, AScriptMayStepAPlainCallerByItself)
{
    NotesOf("plain = BaseUtil.NetCaller.New('plain')"
            " plain:RegisterPushHandler('LuaSvrPushEvent', function(msg) trace[1] = msg.CLSID end)");
    // From here on Receive feeds the plain caller, because it goes through m_Conn.
    m_Conn = std::make_shared<FakeConnection>(m_Center.Context());
    (*Lua().Global("plain").To<std::shared_ptr<NetCaller>>().*&Open::Install)(m_Conn);
    NotesOf("plain:Connect()");
    Receive(3002, 0, 1);
    // The push stays unhandled when the center updates and comes out when the script updates the
    // caller itself.
    EXPECT_EQ(NotesOf("BaseUtil.NetCallCenter.GetInstance():Update(1)"), ""); // it is none of the center's
    EXPECT_EQ(NotesOf("plain:Update(1)"), "3002");
    // Reset also drops the push handlers that were registered.
    EXPECT_EQ(NotesOf("plain:Reset('over') trace[1] = tostring(plain:HasRegisterPushHandler('LuaSvrPushEvent'))"),
              "false");
}

// A packet made from a message keeps the contents of that moment, even if the script encodes the
// same object again. A reliable message that is sent once more must not have changed meanwhile.
TEST_F(NetCallerLuaTest, WhatWasSentDoesNotChange)
{
    NotesOf(R"(msg = BaseUtil.LuaCliPushEvent.New(BaseUtil.LuaEventAttr.New(3003, 2, false, false, 'News'))
           msg:Encode({ text = 'first' }))");
    const SendPacket pack(Lua().Global("msg").To<std::shared_ptr<NetMessage>>());
    NotesOf("msg:Encode({ text = 'second' }) read = {}");
    dynamic_cast<const LuaEvent&>(*pack.msg).Decode(Lua().Global("read").To<tessel::Script>());
    EXPECT_EQ(NotesOf("trace[1] = read.text"), "first");
}

TEST_F(NetCallerLuaTest, AScriptCallsWithoutATaskAndNamesPushesByTheirClass)
{
    NotesOf("local B = BaseUtil"
            " game.host:RegisterPushHandler(B.LuaSvrPushEvent, B.NetCaller.PushHandlerDelegate(function() end))"
            " assert(game.host:HasRegisterPushHandler(B.LuaSvrPushEvent))"
            " assert(not pcall(game.host.Base_HandleCallEnd, game.host, nil))"
            " plain = B.NetCaller.New('plain') plain:Init()"
            " local attr = B.LuaEventAttr.New(3000, B.LuaEventType.LMT_CallRequestEvent, false, true, 'Question')"
            " call = plain:Call(B.LuaCallRequestEvent.New(attr), false, 1000)");
    // The call runs in a task that the script did not start itself. Resetting in each of several
    // frames ends it without having to know in which one it begins.
    for (int frame = 0; frame < 3; ++frame) {
        NotesOf("plain:ResetCall(CallResultType.CallReset)");
        tessel::Engine::RunFrame();
    }
    EXPECT_EQ(NotesOf("trace[1] = tostring(call.IsDone and call.CallRes ~= CallResultType.Normal and not call.RepMsg)"),
              "true");
    TakeComplaints();
}

// The caller is deleted inside HandleCallEnd, while call 1 is in m_Ending. Call 1 is told first
// and keeps its result 0 and its reply, call 2 ends with -4, and back in EndCall nothing is left
// to tell, so call 1 appears once.
TEST_F(NetCallerLuaTest, WhoSignsOutAsTheWaitEndsHearsTheAnswerToo)
{
    NotesOf("function game:HandleCallEnd() BaseUtil.NetCallCenter.GetInstance():DelCaller('game', 'over') end"
            " game.host:Bind(game) for id = 1, 2 do game.host:Call({ clsid = 3000 }, id, id == 1, 1000) end");
    Receive(3001, 2, 1, 1);
    EXPECT_EQ(NotesOf(""), "done 1 0 rain, done 2 -4 nothing, closed BaseUtil.NetCallerLua(game).Dispose, disposed");
}

TEST_F(NetCallerLuaTest, NewScriptsReachAServerThatClosedBeforeTheyTookOver)
{
    // Bind(nil) drops the table but keeps the functions, so after DestroyLuaState the caller can
    // tell that their machine has ended. The base class then handles the closing and LostAuth
    // runs, which lets the new script's GainAuth work.
    NotesOf("game.host:Call({ clsid = 3000 }, 1, false, 1000) game.host:Bind(nil)"); // as scripts that tidy up
    ScriptManager::Instance()->DestroyLuaState();
    m_Conn->Down("maintenance");
    m_Center.Update(tick_t(true));
    Launch(kScript);
    m_Conn->TakeSent();
    NotesOf("game.host:Init() game.host:Call({ clsid = 3000 }, 1, false, 1000)");
    NotesOf("");
    // Sequence and serial are 1 again, as on a first connection: the numbering has started anew.
    EXPECT_THAT(m_Conn->TakeSent(), testing::ElementsAre(FakeConnection::Sent{3000, 0, 1, 1}));
}

TEST_F(NetCallerLuaTest, EndsReachTheScript)
{
    NotesOf("game.host:Call({ clsid = 3000 }, 1, false, 100)");
    // 200'000'000 nanoseconds are 200 milliseconds, past the timeout of 100, so the call ends with
    // -3.
    tessel::Clock::Advance(200'000'000);
    EXPECT_EQ(NotesOf(""), "done 1 -3 nothing");
    m_Conn->Down("cable");
    // The call is made before the update that reports the closing. It stays open without a
    // connection and ends with -4 when the caller is deleted.
    EXPECT_EQ(NotesOf("game.host:Call({ clsid = 3000 }, 2, false, 100)"), "closed cable");
    EXPECT_EQ(NotesOf("host = game.host BaseUtil.NetCallCenter.GetInstance():DelCaller('game', 'over')"),
              "done 2 -4 nothing, closed BaseUtil.NetCallerLua(game).Dispose, disposed");
    // A deleted caller throws instead of reporting through HandleCallDone, whose function was let
    // go in Dispose.
    EXPECT_THAT(ErrorOf("host:Call({ clsid = 3000 }, 3, false, 100)"),
                testing::HasSubstr("BaseUtil.NetCallerLua(game) is deleted"))
        << "nobody would ever answer";
}

} // namespace
