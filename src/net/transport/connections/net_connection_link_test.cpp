/*
 * Drives a link, alone and with pipes on it, against a fake transport whose peer sends hand-made
 * frames. Each test lets the peer or the owner act, then compares the events recorded since the
 * last TakeEvents and the bytes since the last TakeSent. The order within an expected list
 * matters: it fixes who hears of a change first. Time moves only by Wait or by advancing the
 * clock, so ticks can be compared exactly.
 */
#include "src/net/transport/connections/net_connection_link.h"

#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/net_test_base.h"

using namespace BaseUtil;
using Texts = std::vector<std::string>;

namespace {

// The five fields after the size take 4 + 4 + 4 + 4 + 8 = 24 bytes, and the minus marks an inner
// packet.
std::string Inner(InnerCommand type, uint32_t p1, int32_t p2 = 0)
{
    return Wire(int32_t{-24}, static_cast<int32_t>(type), p1, p2, int32_t{0}, int64_t{0});
}

std::string Pipe(PipeCommand type, const NetToken& src, const NetToken& des, const std::string& data = "")
{
    PipePacket pack;
    pack.type = type;
    pack.src = src;
    pack.des = des;
    pack.data = *Payload(data);
    pack.size = static_cast<int32_t>(data.size());
    return Frame(Wire(pack));
}

class NetConnectionLinkTest : public LinkTest {};

TEST_F(NetConnectionLinkTest, CutsTheStreamIntoFrames)
{
    Open();
    const std::string stream = Frame("message 1") + Wire(0) + Frame("short") + Frame("message 2") + Frame("message 3");
    // The same stream comes byte by byte and then in one piece; how it is cut on the way must make
    // no difference.
    for (char byte : stream)
        Receive({byte});
    Receive(stream);
    const Texts each{"got message 1", "got message 2",
                     "got message 3"}; // an empty frame and one under 8 bytes are dropped
    Texts both = each;
    both.insert(both.end(), each.begin(), each.end());
    EXPECT_EQ(TakeEvents(), both);
}

TEST_F(NetConnectionLinkTest, CutsOffWhoAnnouncesAFrameTooLong)
{
    m_Context.MaxFrameSize = 1000;
    // A size equal to the limit is refused already. Only the 4 size bytes arrive, so the link must
    // not wait for the body before it gives up.
    for (int32_t size : {1000, -1000, INT32_MAX, INT32_MIN}) {
        Open();
        Receive(Wire(size));
        EXPECT_EQ(TakeEvents(), Texts{"closed " + m_Name + ".ERR_PacketParserError"}) << size;
    }
}

TEST_F(NetConnectionLinkTest, MeasuresTheRoundTripWithPings)
{
    Open();
    Wait(7000);
    const uint32_t sent = TimeHelper::RunTicks();
    EXPECT_EQ(TakeSent(), Inner(InnerCommand::PING, sent));
    Wait(172);
    // These 8 ticks and the 172 before make the 180 that the next ping reports: the arrival
    // counts, not the last pass.
    tessel::Clock::Advance(8'000'000);                                       // it comes between two passes
    Receive(Inner(InnerCommand::PONG, sent) + Inner(InnerCommand::PING, 1)); // the peer's ping gets no answer
    EXPECT_EQ(TakeSent(), "");
    Wait(7000);
    EXPECT_EQ(TakeSent(), Inner(InnerCommand::PING, TimeHelper::RunTicks(), 180));
}

TEST_F(NetConnectionLinkTest, AFailingHandlerCostsItsOwnFrameOnly)
{
    Open();
    // Runs after the fixture's own handler, which has therefore noted each message before the
    // exception.
    m_Link->RecvDoneCallback.Add([](NetConnection&, NetBuffer&) { throw std::runtime_error("handler"); });
    Receive(Frame("message 1") + Frame("message 2"));
    EXPECT_EQ(TakeEvents(), (Texts{"got message 1", "got message 2"}));
}

TEST_F(NetConnectionLinkTest, MayLoseItsOwnerInsideAHandler)
{
    Open();
    m_Link->RecvDoneCallback.Add([this](NetConnection&, NetBuffer&) {
        // The old link loses its last outside owner at the end of this statement, in the middle of
        // its own loop. Its disposal is carried out at once and drops the bytes not yet read, so
        // message 2 is not delivered.
        std::exchange(m_Link, std::make_shared<NetConnectionLink>(m_Context, NetAddrInfo(), m_Token, "new"))->Dispose();
    });
    Receive(Frame("message 1") + Frame("message 2"));
    EXPECT_EQ(TakeEvents(), (Texts{"got message 1", "closed " + m_Name + ".Dispose"}));
}

TEST_F(NetConnectionLinkTest, ANoisyPeerGetsAFewLines)
{
    std::vector<std::string> lines;
    const BaseUtil::LogHelper::Sinks::Handler sink = [&](std::string_view line) { lines.emplace_back(line); };
    BaseUtil::LogHelper::LogError.Add(sink);
    // The second round shows that a new connection starts counting its lines afresh.
    for (int connection = 0; connection < 2; ++connection) {
        lines.clear();
        Open();
        std::string nonsense;
        // Each turn causes two kinds of error, one for the empty frame and one for the ping. Of
        // 500 each, the first ten and the hundredth are written, 11 per kind.
        for (int i = 0; i < 500; ++i)
            nonsense += Wire(0) + Inner(InnerCommand::PING, 1);
        Receive(nonsense);
        EXPECT_EQ(lines.size(), 2 * 11u) << "ten of each kind, and the hundredth";
        EXPECT_THAT(lines.back(), testing::EndsWith(", 100 of these so far"));
        m_Link->Disconnect("enough");
        TakeEvents();
    }
    // The sink writes to a local vector and must not outlive it.
    BaseUtil::LogHelper::LogError.Remove(sink);
}

class NetConnectionPipeTest : public LinkTest {
protected:
    // From Init to Dispose a pipe is kept alive by its own update delegate, so dropping the
    // pointers alone would not free it.
    ~NetConnectionPipeTest() override
    {
        for (auto& pipe : m_Pipes)
            pipe->Dispose();
    }
    NetConnectionPipe& Add(const NetToken& service, const std::string& name)
    {
        m_Pipes.push_back(std::make_shared<NetConnectionPipe>(m_Context, service, m_Link, name));
        // Before Init, after which the callbacks belong to the network thread.
        Follow(*m_Pipes.back(), name + " ");
        m_Pipes.back()->Init();
        return *m_Pipes.back();
    }
    // Plays the router's confirmation and throws away the link's answer to it.
    void Confirm()
    {
        Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_REG, m_Router, {}));
        TakeSent();
    }
    const NetToken m_Router{NetTokenType::TOKEN_TRANSMIT, "rtr", 1}, m_Game{NetTokenType::TOKEN_GAME, "gam", 1},
        m_Room{NetTokenType::TOKEN_ROOM, "rom", 2};
    std::vector<std::shared_ptr<NetConnectionPipe>> m_Pipes;
};

TEST_F(NetConnectionPipeTest, ComesUpWhenTheRouterHasConfirmedTheLink)
{
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    m_Service->m_Latest->Connected();
    EXPECT_EQ(TakeEvents(), Texts{"done"}); // the link only

    const auto registration = [&](int16_t serial) {
        return Pipe(PipeCommand::PACK_ROUTE_TOKEN_REG, NetToken(NetTokenType::TOKEN_CLIENT, serial, 42), m_Router);
    };
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_NEED, m_Router, {}));
    EXPECT_EQ(TakeSent(), registration(0));
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_REG, m_Router, {}));
    // The answer carries the raised serial and comes before the first command of the pipe.
    EXPECT_EQ(TakeSent(), registration(1) + Pipe(PipeCommand::PACK_ROUTE_CLIENT_IP, *m_Token, m_Game));
    EXPECT_EQ(m_Token->Serial(), 1); // seen by its giver
    EXPECT_EQ(TakeEvents(), Texts{"game done"});

    game.Send(Payload("question"));
    EXPECT_EQ(TakeSent(), Pipe(PipeCommand::PACK_CONN_DATA, *m_Token, m_Game, "question"));
    // The one from m_Room finds no pipe and is dropped, without harm to the frames around it.
    Receive(Pipe(PipeCommand::PACK_CONN_DATA, m_Game, *m_Token, "answer") +
            Pipe(PipeCommand::PACK_CONN_DATA, m_Room, *m_Token, "to nobody") +
            Pipe(PipeCommand::PACK_CONN_DATA_NO_ACK, m_Game, *m_Token, "more"));
    EXPECT_EQ(TakeEvents(), (Texts{"game got answer", "game got more"}));
}

TEST_F(NetConnectionPipeTest, SaysNothingBeforeTheRouterKnowsTheLink)
{
    Open();
    NetConnectionPipe &game = Add(m_Game, "game"), &room = Add(m_Room, "room");
    game.Connect(); // the link is up, but the router would drop what we say
    EXPECT_EQ(TakeSent(), "");
    Confirm();
    // The link is confirmed by now, so this pipe comes up without another word from the router.
    room.Connect();
    EXPECT_EQ(TakeEvents(), (Texts{"game done", "room done"}));

    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_NEED, m_Router, {})); // it has forgotten us
    room.Disconnect("again");
    room.Connect();
    // The game pipe is not closed by the router's request, and the next confirmation does not
    // report it as done a second time.
    EXPECT_EQ(TakeEvents(), Texts{"room closed again"});
    Confirm();
    EXPECT_EQ(TakeEvents(), Texts{"room done"});
}

TEST_F(NetConnectionPipeTest, TheLastOneTakesALinkAlongThatNobodyElseWants)
{
    NetConnectionPipe &game = Add(m_Game, "game"), &room = Add(m_Room, "room");
    const auto open = [&] {
        game.Connect();
        room.Connect();
        m_Service->m_Latest->Connected();
        Confirm();
        TakeEvents();
    };
    const auto leave = [&] {
        game.Disconnect("one");
        EXPECT_EQ(TakeEvents(), Texts{"game closed one"});
        room.Disconnect("two");
    };
    open();
    leave();
    // The link's end comes first, because it is closed from within the pipe's own disconnect.
    EXPECT_EQ(TakeEvents(), (Texts{"closed two", "room closed two"}));

    const std::function<void()> wishes[] = {[&] { m_Link->Connect(); }, [&] { m_Link->Keep(); }};
    for (const auto& wish : wishes) { // the owner uses it too: he may be waiting for an answer
        open();
        wish();
        leave();
        EXPECT_EQ(TakeEvents(), Texts{"room closed two"});
        // Ends the owner's wish as well. Keep on a link that is down must not bring it back, which
        // the last round proves: there the link goes down with its last pipe again.
        m_Link->Disconnect("three");
        m_Link->Keep(); // there is nothing to keep
        TakeEvents();
    }
    open();
    leave();
    EXPECT_EQ(TakeEvents(), (Texts{"closed two", "room closed two"}));
}

TEST_F(NetConnectionPipeTest, TheLinkIsReadNoFurtherWhileOneOwnerHasEnough)
{
    Open();
    Confirm();
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    TakeEvents();
    // Whichever of the two is full, the message for the link's owner still arrives, as it was
    // received before the hold.
    for (NetConnection* one : {static_cast<NetConnection*>(m_Link.get()), static_cast<NetConnection*>(&game)}) {
        one->IsFull = [] { return true; };
        Receive(Frame("message 1"));
        EXPECT_TRUE(m_Service->m_Latest->IsHeld());
        for (int i = 0; i < 10; ++i)
            Wait(20'000); // of silence that is ours
        // No timeout shows up after 200'000 ticks, since a held link renews its last receive tick
        // on every pass.
        EXPECT_EQ(TakeEvents(), Texts{"got message 1"});
        one->IsFull = nullptr;
        // One pass is enough to ask IsFull again and release the session.
        Wait(10);
        EXPECT_FALSE(m_Service->m_Latest->IsHeld());
    }
}

TEST_F(NetConnectionPipeTest, GoesDownWithItsLinkForTheSameReason)
{
    Open();
    Confirm();
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    // Runs while the link is still disconnecting, so the link remembers the wish and opens again
    // after its own closed event.
    game.ConnectClosedCallback.Add([](NetConnection& pipe, const std::string&) { pipe.Connect(); });
    TakeEvents();
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_ERROR, m_Router, {}, Wire(2)));
    EXPECT_EQ(TakeEvents(), (Texts{"game closed ROUTER_VERIFY_ERROR", "closed ROUTER_VERIFY_ERROR"}));
    EXPECT_TRUE(m_Link->IsConnecting()); // again, for the pipe
    EXPECT_TRUE(game.IsConnecting());
    m_Service->m_Latest->Fail("ConnectionRefused");
    // Reported as failed, not closed, because the second attempt never came up; the handler above
    // therefore does not try a third time.
    EXPECT_EQ(TakeEvents(), (Texts{"game failed ConnectionRefused", "failed ConnectionRefused"}));
}

TEST_F(NetConnectionPipeTest, LeavesTheLinkDownWhenItDoesNotComeBack)
{
    Open();
    Confirm();
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    game.ConnectClosedCallback.Add([](NetConnection& pipe, const std::string&) {
        pipe.Connect();
        // Takes the wish back: as the last pipe leaves, the link's CloseNT clears the reconnect
        // that the line before has asked for.
        pipe.Disconnect("better not");
    });
    m_Service->m_Latest->Fail("ConnectionReset");
    EXPECT_TRUE(m_Link->IsDisconnected());
}

TEST_F(NetConnectionPipeTest, WaitsForTheNextLinkWhenAnotherOneEndsThisOne)
{
    NetConnectionPipe &game = Add(m_Game, "game"), &room = Add(m_Room, "room");
    game.Connect();
    room.Connect();
    // Ends the link while it is still going through its pipes to tell them that they are up.
    game.ConnectDoneCallback.Add([this](NetConnection&) { m_Link->Disconnect("enough"); });
    room.ConnectFailedCallback.Add([](NetConnection& pipe, const std::string&) { pipe.Connect(); });
    m_Service->m_Latest->Connected();
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_REG, m_Router, {}));
    EXPECT_EQ(TakeEvents(), (Texts{"done", "game done", "game closed enough", "room failed enough", "closed enough"}));
    // The room pipe is called once more on behalf of the old link, after it has asked for a new
    // one, and must not take that for its own confirmation.
    EXPECT_TRUE(room.IsConnecting()); // with a new link, which is not up yet
    EXPECT_EQ(TakeSent(), "");
}

TEST_F(NetConnectionPipeTest, ASecondOneToTheSameServiceFailsAtOnce)
{
    Open();
    Confirm();
    NetConnectionPipe &first = Add(m_Game, "first"), &second = Add(m_Game, "second");
    first.Connect();
    second.Connect();
    // The reason names the link and both pipes, the refused one first.
    EXPECT_EQ(TakeEvents(), (Texts{"first done", "second failed " + m_Name + ".LoadPipe conflict pipe " +
                                                     second.ToString() + " " + first.ToString()}));
    EXPECT_TRUE(first.IsConnected());
}

TEST_F(NetConnectionPipeTest, FailsOverALinkThatItsOwnerHasReplaced)
{
    NetConnectionPipe& game = Add(m_Game, "game");
    m_Link->Dispose();
    game.Connect();
    EXPECT_EQ(TakeEvents(), Texts{"game failed " + m_Name + ".Dispose"});
    // The disposed link does not open, so the transport was not asked for any address.
    EXPECT_TRUE(m_Service->m_Addresses.empty());
}

} // namespace
