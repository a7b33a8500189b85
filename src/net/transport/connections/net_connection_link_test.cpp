#include "src/net/transport/connections/net_connection_link.h"

#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/net_test_base.h"

using namespace BaseUtil;
using Texts = std::vector<std::string>;

namespace {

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
    Wait(180);
    Receive(Inner(InnerCommand::PONG, sent) + Inner(InnerCommand::PING, 1)); // the peer's ping gets no answer
    EXPECT_EQ(TakeSent(), "");
    Wait(7000);
    EXPECT_EQ(TakeSent(), Inner(InnerCommand::PING, TimeHelper::RunTicks(), 180));
}

TEST_F(NetConnectionLinkTest, AFailingHandlerCostsItsOwnFrameOnly)
{
    Open();
    m_Link->RecvDoneCallback.Add([](NetConnection&, NetBuffer&) { throw std::runtime_error("handler"); });
    Receive(Frame("message 1") + Frame("message 2"));
    EXPECT_EQ(TakeEvents(), (Texts{"got message 1", "got message 2"}));
}

TEST_F(NetConnectionLinkTest, MayLoseItsOwnerInsideAHandler)
{
    Open();
    m_Link->RecvDoneCallback.Add([this](NetConnection&, NetBuffer&) {
        std::exchange(m_Link, std::make_shared<NetConnectionLink>(m_Context, NetAddrInfo(), m_Token, "new"))->Dispose();
    });
    Receive(Frame("message 1") + Frame("message 2"));
    EXPECT_EQ(TakeEvents(), (Texts{"got message 1", "closed " + m_Name + ".Dispose"}));
}

class NetConnectionPipeTest : public LinkTest {
protected:
    ~NetConnectionPipeTest() override
    {
        for (auto& pipe : m_Pipes)
            pipe->Dispose();
    }
    NetConnectionPipe& Add(const NetToken& service, const std::string& name)
    {
        m_Pipes.push_back(std::make_shared<NetConnectionPipe>(m_Context, service, m_Link, name));
        Follow(*m_Pipes.back(), name + " ");
        m_Pipes.back()->Init();
        return *m_Pipes.back();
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
    EXPECT_EQ(TakeSent(), registration(1) + Pipe(PipeCommand::PACK_ROUTE_CLIENT_IP, *m_Token, m_Game));
    EXPECT_EQ(m_Token->Serial(), 1); // seen by its giver
    EXPECT_EQ(TakeEvents(), Texts{"game done"});

    game.Send(Payload("question"));
    EXPECT_EQ(TakeSent(), Pipe(PipeCommand::PACK_CONN_DATA, *m_Token, m_Game, "question"));
    Receive(Pipe(PipeCommand::PACK_CONN_DATA, m_Game, *m_Token, "answer") +
            Pipe(PipeCommand::PACK_CONN_DATA, m_Room, *m_Token, "to nobody") +
            Pipe(PipeCommand::PACK_CONN_DATA_NO_ACK, m_Game, *m_Token, "more"));
    EXPECT_EQ(TakeEvents(), (Texts{"game got answer", "game got more"}));
}

TEST_F(NetConnectionPipeTest, TheLastOneTakesTheLinkDown)
{
    Open();
    NetConnectionPipe &game = Add(m_Game, "game"), &room = Add(m_Room, "room");
    game.Connect(); // at once: the link is up
    room.Connect();
    EXPECT_EQ(TakeEvents(), (Texts{"game done", "room done"}));
    game.Disconnect("one");
    EXPECT_EQ(TakeEvents(), Texts{"game closed one"});
    room.Disconnect("two");
    EXPECT_EQ(TakeEvents(), (Texts{"closed two", "room closed two"}));
}

TEST_F(NetConnectionPipeTest, GoesDownWithItsLinkForTheSameReason)
{
    Open();
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    game.ConnectClosedCallback.Add([](NetConnection& pipe, const std::string&) { pipe.Connect(); });
    TakeEvents();
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_ERROR, m_Router, {}, Wire(2)));
    EXPECT_EQ(TakeEvents(), (Texts{"game closed ROUTER_VERIFY_ERROR", "closed ROUTER_VERIFY_ERROR"}));
    EXPECT_TRUE(m_Link->IsConnecting()); // again, for the pipe
    EXPECT_TRUE(game.IsConnecting());
    m_Service->m_Latest->Fail("ConnectionRefused");
    EXPECT_EQ(TakeEvents(), (Texts{"game failed ConnectionRefused", "failed ConnectionRefused"}));
}

TEST_F(NetConnectionPipeTest, LeavesTheLinkDownWhenItDoesNotComeBack)
{
    Open();
    NetConnectionPipe& game = Add(m_Game, "game");
    game.Connect();
    game.ConnectClosedCallback.Add([](NetConnection& pipe, const std::string&) {
        pipe.Connect();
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
    game.ConnectDoneCallback.Add([this](NetConnection&) { m_Link->Disconnect("enough"); });
    room.ConnectFailedCallback.Add([](NetConnection& pipe, const std::string&) { pipe.Connect(); });
    m_Service->m_Latest->Connected();
    Receive(Pipe(PipeCommand::PACK_ROUTE_TOKEN_REG, m_Router, {}));
    EXPECT_EQ(TakeEvents(), (Texts{"done", "game done", "game closed enough", "room failed enough", "closed enough"}));
    EXPECT_TRUE(room.IsConnecting()); // with a new link, which is not up yet
    EXPECT_EQ(TakeSent(), "");
}

TEST_F(NetConnectionPipeTest, ASecondOneToTheSameServiceIsRefused)
{
    Open();
    NetConnectionPipe &first = Add(m_Game, "first"), &second = Add(m_Game, "second");
    first.Connect();
    EXPECT_THROW(second.Connect(), std::logic_error);
    Wait(8000);
    EXPECT_EQ(TakeEvents(),
              (Texts{"first done", "second failed BaseUtil.NetConnectionPipe(second).ERR_ConnectTimeout"}));
    EXPECT_TRUE(first.IsConnected());
}

TEST_F(NetConnectionPipeTest, FailsOverALinkThatItsOwnerHasReplaced)
{
    NetConnectionPipe& game = Add(m_Game, "game");
    m_Link->Dispose();
    game.Connect();
    EXPECT_EQ(TakeEvents(), Texts{"game failed " + m_Name + ".Dispose"});
    EXPECT_TRUE(m_Service->m_Addresses.empty());
}

} // namespace
