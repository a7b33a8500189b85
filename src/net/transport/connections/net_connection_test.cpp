#include "src/net/transport/connections/net_connection.h"

#include "src/net/transport/net_test_base.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>

using namespace BaseUtil;
using Texts = std::vector<std::string>;

namespace {

class NetConnectionTest : public LinkTest {};

TEST_F(NetConnectionTest, ConnectsOnceAndReportsIt)
{
    m_Link->Connect();
    Wait(1000);
    // The second between the two Connect() calls would show in the start tick if the second call
    // began anew. One address in the service proves that it opened no other channel either.
    const tick_t start = m_Link->StartConnTick();
    m_Link->Connect();
    EXPECT_EQ(m_Service->m_Addresses, Texts{"host:7000"});
    EXPECT_TRUE(m_Service->m_Latest->m_Started);
    EXPECT_TRUE(m_Link->IsConnecting());
    EXPECT_EQ(m_Link->StartConnTick().Tick(), start.Tick());

    m_Service->m_Latest->Connected();
    EXPECT_TRUE(m_Link->IsConnected());
    EXPECT_EQ(TakeEvents(), Texts{"done"});
    EXPECT_FALSE(m_Link->StartConnTick().Enable());
}

// The same Disconnect() is reported as "failed" before the link was up and as "closed" after. Only
// the first reason counts: "again" and "late" meet a link that has ended already and leave no
// event.
TEST_F(NetConnectionTest, TellsFailedFromClosedAndSaysItOnce)
{
    m_Link->Connect();
    m_Link->Disconnect("mine");
    m_Link->Disconnect("again");
    EXPECT_EQ(TakeEvents(), Texts{"failed mine"});

    Open();
    m_Service->m_Latest->Fail("ConnectionReset");
    m_Link->Disconnect("late");
    EXPECT_EQ(TakeEvents(), Texts{"closed ConnectionReset"});
    EXPECT_FALSE(m_Link->LastRecvTick().Enable());
    EXPECT_EQ(m_Service->GetChannel(m_Service->m_Latest->Id()), nullptr);
}

// Scripts may make any number a protocol.
TEST_F(NetTest, FailsAtOnceOverATransportThatDoesNotExist)
{
    // ServiceMaker keeps its default, MakeService, which has nothing for protocol 7. So the
    // failure comes out of Connect() itself, with no pass in between.
    NetContext context{.NTSync = m_Thread, .Stat = m_Stat, .CfgInfo = [this] { return m_Cfg; }};
    const NetAddrInfo address("127.0.0.1", 7000, static_cast<NetworkProtocol>(7));
    auto link = std::make_shared<NetConnectionLink>(context, address, std::make_shared<NetToken>(), "test");
    Follow(*link);
    link->Init();
    link->Connect();
    EXPECT_EQ(TakeEvents(), Texts{"failed no transport for host 127.0.0.1, port 7000, protocol 7"});
    link->Dispose();
}

TEST_F(NetConnectionTest, EndsAConnectThatTakesTooLong)
{
    m_Link->Connect();
    // The limit for a connect is 8000 ms here: at 7999 it still runs, and one more ends it.
    Wait(7999);
    EXPECT_TRUE(m_Link->IsConnecting());
    Wait(1);
    EXPECT_EQ(TakeEvents(), Texts{"failed " + m_Name + ".ERR_ConnectTimeout"});
    m_Stat.Send(1); // a report needs traffic
    EXPECT_EQ(m_Stat.GetReportData()->connectTimeoutCount, 1u);
}

TEST_F(NetConnectionTest, ClosesAfterSilence)
{
    Open();
    // Five waits of 24000 ms make 120000 in all, far beyond the limit of 25000, yet the link stays
    // up because each message starts the count again. After the last one 24999 ms pass unharmed
    // and the next ends it.
    for (int i = 0; i < 5; ++i) {
        Wait(24000);
        Receive(Frame("a message"));
    }
    EXPECT_EQ(TakeEvents(), Texts(5, "got a message"));
    Wait(24999);
    EXPECT_TRUE(m_Link->IsConnected());
    Wait(1);
    EXPECT_EQ(TakeEvents(), Texts{"closed " + m_Name + ".ERR_RecvTimeout"});

    Open();
    // The link was opened under the longer limit. It closes after 5000 ms because the limit is
    // read anew at every check and not kept from the connect.
    m_Cfg->max_wait_tick4_recv = 5000; // acts at the next pass
    Wait(5000);
    EXPECT_TRUE(m_Link->IsDisconnected());
}

// A phone stops us in the background: what came meanwhile is read first, and tells nothing of the time since.
TEST_F(NetConnectionTest, JudgesTheSilenceOfItsOwnStandstillWhenAllIsRead)
{
    int alive = 0;
    m_Link->AutoAliveCallback.Add([&] { ++alive; });
    // The message is posted to the network thread before the clock jumps, so it is found there
    // when the thread goes on, as mail that came during the standstill.
    const auto standStillWithMail = [&](int milliseconds) {
        boost::asio::post(m_Thread.Io(), [&] { Receive(Frame("a message")); });
        StandStill(milliseconds);
    };
    const auto readUp = [&] { StandStill(0); };
    m_Link->Connect();
    Wait(10);
    // 100 seconds are far more than a connect may take, but the answer is handled before the link
    // judges the time, so it comes up all the same.
    StandStill(100'000);
    m_Service->m_Latest->Connected();
    Receive(Frame("a message"));
    readUp();
    EXPECT_EQ(TakeEvents(), (Texts{"done", "got a message"}));

    standStillWithMail(15'000);
    EXPECT_EQ(alive, 0);
    readUp();
    EXPECT_EQ(alive, 1);
    // Two standstills of 15000 ms make 30000 without a counted sign from the peer. Had the message
    // read after the first one restarted the count, only 15000 would have passed and the link
    // would stay open. The end waits for the next pass, when all is read.
    StandStill(15'000);
    EXPECT_EQ(TakeEvents(), Texts{"got a message"});
    readUp();
    EXPECT_EQ(TakeEvents(), Texts{"closed " + m_Name + ".ERR_RecvTimeout"});

    Open();
    alive = 0;
    // Ten late passes add up to 15000 ms. Signs of life must still go out, though no pass was on
    // time.
    for (int pass = 0; pass < 10; ++pass) // where the clock runs fast each one comes late
        StandStill(1500);
    EXPECT_GT(alive, 0);
    readUp();
    Receive(Frame("a message"));
    Wait(24'999);
    EXPECT_TRUE(m_Link->IsConnected());
    StandStill(100'000); // it may wake up for one pass only, and before it looks
    boost::asio::post(m_Thread.Io(), [&] { Receive(Frame("a message")); });
    standStillWithMail(100'000);
    standStillWithMail(0);
    readUp();
    // The four are the one received before the standstill and the three posted since. The link has
    // not ended while they came in; the pass after that ends it.
    EXPECT_EQ(TakeEvents(), Texts(4, "got a message"));
    readUp();
    EXPECT_EQ(TakeEvents(), Texts{"closed " + m_Name + ".ERR_RecvTimeout"});
}

TEST_F(NetConnectionTest, GivesSignsOfLifeFromTheBeginOfTheConnect)
{
    int alive = 0;
    m_Link->AutoAliveCallback.Add([&] { ++alive; });
    m_Link->Connect();
    Wait(3000);
    m_Service->m_Latest->Connected();
    // The interval is 7000 ms and runs from Connect(): 3000 + 3999 gives none, one more gives the
    // first. Counted from Connected() it would come at 10000. The second is due at 14000, and the
    // message sent at 13000 does not move it.
    Wait(3999);
    EXPECT_EQ(alive, 0);
    Wait(1);
    EXPECT_EQ(alive, 1);
    Wait(6000);
    m_Link->Send(Payload("a message")); // delays nothing
    Wait(1000);
    EXPECT_EQ(alive, 2);
}

TEST_F(NetConnectionTest, SendsOnlyWhileConnected)
{
    m_Link->Send(Payload("too early"));
    Open();
    m_Link->Send(Payload("a message"));
    EXPECT_EQ(TakeSent(), Frame("a message"));
    InnerPacket pack;
    pack.p4_64 = 1;
    m_Link->Send(std::make_shared<InnerPacket>(pack));
    EXPECT_EQ(TakeSent(), Frame(Wire(pack)));
}

TEST_F(NetConnectionTest, DisposeClosesAndLeavesThePass)
{
    Open();
    std::weak_ptr<NetConnection> watch = m_Link;
    m_Link->Dispose();
    m_Link->Dispose();
    EXPECT_EQ(TakeEvents(), Texts{"closed " + m_Name + ".Dispose"});
    EXPECT_TRUE(m_Thread.UpdateCallback.Empty());
    m_Link->Connect();
    EXPECT_TRUE(m_Link->IsDisconnected());
    // The member gets a new link so that `link` alone holds the old one. If the weak pointer has
    // expired after the reset, neither the thread nor a callback kept the disposed link alive.
    auto link = std::exchange(m_Link, std::make_shared<NetConnectionLink>(m_Context, NetAddrInfo(), m_Token, "new"));
    link.reset();
    EXPECT_TRUE(watch.expired());
}

// What handlers may do to the connection that calls them.
TEST_F(NetConnectionTest, SurvivesItsHandlers)
{
    m_Link->ConnectClosedCallback.Add([](NetConnection& link, const std::string&) { link.Connect(); });
    Open();
    m_Service->m_Latest->Fail("ConnectionReset");
    EXPECT_TRUE(m_Link->IsConnecting());
    EXPECT_EQ(m_Service->m_Addresses.size(), 2u);

    m_Link->RecvDoneCallback.Add([](NetConnection& link, NetBuffer&) { link.Disconnect("enough"); });
    m_Service->m_Latest->Connected();
    TakeEvents();
    // Both messages arrive in one piece. The handler of the first disconnects and the older
    // handler connects again at once, so the rest of the piece must not reach the new connection.
    Receive(Frame("message 1") + Frame("message 2")); // the second one dies with the connection
    EXPECT_EQ(TakeEvents(), (Texts{"got message 1", "closed enough"}));
    EXPECT_TRUE(m_Link->IsConnecting());

    // Dispose() closes the link, which calls the handler that connects again. A disposed link
    // refuses that and stays down.
    m_Link->ConnectDoneCallback.Add([](NetConnection& link) { link.Dispose(); });
    m_Service->m_Latest->Connected();
    EXPECT_TRUE(m_Link->IsDisconnected());
    EXPECT_TRUE(m_Thread.UpdateCallback.Empty());
}

// An owner on another thread hears of an end later than it happens.
TEST_F(NetConnectionTest, EventsTellWhetherTheirOwnerHasLeftSince)
{
    std::vector<uint32_t> attempts;
    m_Link->ConnectClosedCallback.Add(
        [&](NetConnection& link, const std::string&) { attempts.push_back(link.Attempt()); });
    Open();
    m_Service->m_Latest->Fail("ConnectionReset");
    EXPECT_TRUE(m_Link->IsCurrent(attempts.back())); // news
    TakeEvents();

    Open();
    m_Service->m_Latest->Fail("ConnectionReset");
    // The owner acts before it has heard of the failure. From then on the event's attempt number
    // is out of date, and that is how the owner can tell.
    m_Link->Disconnect("by the owner");
    m_Link->Connect();
    EXPECT_FALSE(m_Link->IsCurrent(attempts.back())); // must not end the new one
    m_Service->m_Latest->Connected();
    // An end that the owner asked for is no news to it, and a Disconnect() from inside the handler
    // changes nothing about that.
    m_Link->ConnectClosedCallback.Add([](NetConnection& link, const std::string&) { link.Disconnect("once more"); });
    m_Link->Disconnect("by the owner");
    EXPECT_FALSE(m_Link->IsCurrent(attempts.back()));
    TakeEvents();

    m_Link->ConnectDoneCallback.Add([&](NetConnection& link) { attempts.push_back(link.Attempt()); });
    Open();
    EXPECT_TRUE(m_Link->IsCurrent(attempts.back())); // news again
    m_Link->Dispose();
}

} // namespace
