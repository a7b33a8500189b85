// The three transports against a real server over loopback.
#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/net_test_base.h"
#include "tools/publisher/game_server.h"

#include <condition_variable>

using namespace BaseUtil;

namespace {

// What a connection reported, in order: "done", "failed …", "closed …", "got …".
class Events {
public:
    // Runs in the callbacks while the test waits in Next, so both take the lock.
    void Add(std::string text)
    {
        std::lock_guard lock(m_Lock);
        m_Texts.push_back(std::move(text));
        m_New.notify_all();
    }
    // The callbacks hold `this`, so the Events must outlive their use by the connection.
    void Follow(NetConnection& connection)
    {
        connection.ConnectDoneCallback.Add([this](NetConnection&) { Add("done"); });
        connection.ConnectFailedCallback.Add([this](NetConnection&, const std::string& why) { Add("failed " + why); });
        connection.ConnectClosedCallback.Add([this](NetConnection&, const std::string& why) { Add("closed " + why); });
        connection.RecvDoneCallback.Add([this](NetConnection&, NetBuffer& data) { Add("got " + TextOf(data)); });
    }
    // Gives each event once, in the order of arrival. After 60 seconds without a new one it
    // answers "nothing came", so that the caller's comparison fails and the run does not hang.
    std::string Next() // waits for it
    {
        std::unique_lock lock(m_Lock);
        // The condition is checked before waiting, so an event that came earlier is returned at
        // once.
        if (!m_New.wait_for(lock, std::chrono::seconds(60), [&] { return m_Read < m_Texts.size(); }))
            return "nothing came";
        return m_Texts[m_Read++];
    }

private:
    std::mutex m_Lock;
    std::condition_variable m_New;
    std::vector<std::string> m_Texts;
    size_t m_Read = 0;
};

class Transport : public testing::TestWithParam<NetworkProtocol> {
protected:
    Transport() { m_Thread.Init(); }
    // Closes here too, for tests that leave early through a failed ASSERT.
    ~Transport() override { Close(); }

    void Serve()
    {
        m_Server.OnPayload = [](GamePeer& peer, const NetToken& service, NetBuffer& data) { peer.Send(data, service); };
        m_Server.Start();
    }
    void Open() { Open(m_Server.Address()); }
    void Open(const NetAddrInfo& address)
    {
        m_Link = std::make_shared<NetConnectionLink>(m_Context, address, std::make_shared<NetToken>(), "test");
        // Followed before Connect, so that no report is missed.
        m_Events.Follow(*m_Link);
        m_Link->Init();
        m_Link->Connect();
    }
    void Close()
    {
        // The exchange leaves m_Link null, so that a second Close, such as the destructor's, does
        // not dispose of the same link again.
        if (auto link = std::exchange(m_Link, nullptr))
            link->Dispose();
        m_Thread.Reset();
    }

    GameServer m_Server{GetParam()};
    NetStatistics m_Stat;
    std::shared_ptr<NetworkCfgInfoDc> m_Cfg = std::make_shared<NetworkCfgInfoDc>();
    NetThreadSync m_Thread;
    // Gives out the same object at each call, so a test can change a limit while a connection is
    // open.
    NetContext m_Context{.NTSync = m_Thread, .Stat = m_Stat, .CfgInfo = [this] { return m_Cfg; }};
    Events m_Events;
    // Declared last and so destroyed first, before the events, the context and the thread it was
    // set up with.
    std::shared_ptr<NetConnectionLink> m_Link;
};

TEST_P(Transport, CarriesPayloadsOfAllSizesBothWays)
{
    Serve();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    // The next size is sent only when the echo of the last one is back, so a failure belongs to
    // one size.
    for (size_t size : {8, 500, 5000, 60000, 200'000, 2'000'000}) {
        const std::string text(size, 'x');
        m_Link->Send(Payload(text));
        EXPECT_EQ(m_Events.Next(), "got " + text);
    }
    Close();
    EXPECT_EQ(m_Events.Next(), "closed BaseUtil.NetConnectionLink(test).Dispose");
}

// What a peer may do to us, and how the connection ends.
struct BadPeer {
    // m_Do runs when the server accepts; the three texts are the reasons expected for each
    // protocol.
    std::function<void(GamePeer&)> m_Do;
    std::string m_Tcp, m_Kcp, m_WebSocket;
};
const std::string kName = "BaseUtil.NetConnectionLink(test).";

TEST_P(Transport, EndsWithItsReasonWhateverThePeerDoes)
{
    const auto raw = [](std::string bytes) {
        // Holds a copy of the bytes, because it runs only later, when the argument is gone.
        return [bytes](GamePeer& peer) { peer.SendRaw(bytes.data(), static_cast<int32_t>(bytes.size())); };
    };
    const std::string tooLong = kName + "ERR_PacketParserError", silent = kName + "ERR_RecvTimeout";
    // The first four bytes are a little-endian length: FF FF FF 7F is INT32_MAX and refused at
    // once, while 0A 00 00 00 is 10, for which "cut" is too little, so the link waits until the
    // silence ends it. The explicit 4 keeps the zero bytes, at which the string would otherwise
    // stop.
    const BadPeer kPeers[] = {
        {[](GamePeer& peer) { peer.Close(); }, "ERR_PeerDisconnect", "ERR_Normal", "ERR_PeerDisconnect"},
        {raw(std::string("\xFF\xFF\xFF\x7F", 4) + "2 GiB"), tooLong, tooLong, tooLong},
        {[](GamePeer&) {}, silent, silent, silent},
        {raw(std::string("\x0A\0\0\0", 4) + "cut"), silent, silent, silent},
    };
    m_Cfg->max_wait_tick4_recv = 200;
    for (const BadPeer& bad : kPeers) {
        m_Server.OnAccept = bad.m_Do;
        m_Server.Start();
        Open();
        EXPECT_EQ(m_Events.Next(), "done");
        // Indexed by the protocol's number, so this order has to agree with the enum.
        const std::string* reasons[] = {&bad.m_Tcp, &bad.m_Kcp, &bad.m_WebSocket};
        EXPECT_EQ(m_Events.Next(), "closed " + *reasons[static_cast<int>(GetParam())]);
        m_Link->Dispose();
        m_Server.Stop();
    }
}

// Both go on talking while one of them leaves: nothing of what he had said is lost.
TEST_P(Transport, BringsTheLastWordsOfWhoeverLeaves)
{
    if (GetParam() == NetworkProtocol::TCP) // says much more than the others
        NetThreadSync::LongestFarewell = std::chrono::minutes(1);
    // A shared_ptr calls its deleter for a null pointer too, so this runs however the test is
    // left. It puts back the static farewell time, which would otherwise reach into the tests that
    // follow.
    const std::shared_ptr<void> atTheEnd(nullptr, [this](void*) {
        Close();
        m_Server.Stop();
        NetThreadSync::LongestFarewell = std::chrono::seconds(1);
    });
    constexpr int kWords = 20;
    // Twenty words make 2,000,000 bytes over TCP and 40,000 over the others.
    const std::string word(GetParam() == NetworkProtocol::TCP ? 100'000 : 2000, 'w'); // more than leaves at once
    Events serverEvents;
    std::atomic<int> heard = 0;
    m_Server.OnPayload = [&](GamePeer& peer, const NetToken&, NetBuffer& data) {
        peer.Send(data);
        // Words are only counted, and the twentieth reports "all". A question gets kWords answers,
        // the echo above and 19 from the loop, and then the peer leaves.
        if (TextOf(data) != "question")
            return ++heard == kWords ? serverEvents.Add("all") : void();
        for (int said = 1; said < kWords; ++said)
            peer.Send(data);
        peer.Close();
    };
    if (GetParam() == NetworkProtocol::KCP)
        m_Server.m_Datagrams = {.m_Lost = 0.05, .m_Overtaken = 0.3, .m_Delay = 5};
    m_Server.Start();
    m_Cfg->max_wait_tick4_recv = 2000; // the good-bye itself may be lost, too
    for (int round = 0; round < 5; ++round) {
        heard = 0;
        Open();
        ASSERT_EQ(m_Events.Next(), "done");
        for (int said = 0; said < kWords; ++said)
            m_Link->Send(Payload(word));
        m_Link->Disconnect("bye");
        std::string event;
        // How many echoes arrive before the good-bye is open, so any number is accepted. What
        // counts is that the server has heard all twenty words.
        while ((event = m_Events.Next()) != "closed bye")
            ASSERT_EQ(event, "got " + word);
        ASSERT_EQ(serverEvents.Next(), "all");

        m_Link->Connect();
        ASSERT_EQ(m_Events.Next(), "done");
        m_Link->Send(Payload("question"));
        for (int said = 0; said < kWords; ++said)
            m_Link->Send(Payload(word)); // he does not listen any more
        // All twenty answers have to come before the "closed", although the link still had words
        // of its own to send.
        for (int said = 0; said < kWords; ++said)
            ASSERT_EQ(m_Events.Next(), "got question") << said;
        // The reason after "closed" is left open here.
        ASSERT_THAT(m_Events.Next(), testing::StartsWith("closed"));
        m_Link->Dispose();
    }
}

TEST_P(Transport, EndsWhereAPeerTakesNothing)
{
    m_Server.OnAccept = [](GamePeer& peer) { peer.Hold(); };
    m_Server.Start();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    const auto megabyte = Payload(std::string(1 << 20, 'x'));
    // This makes 60 MiB for a peer that takes none of it, so the link has to end by its own limit.
    // For KCP that is the size of what waits to be sent, for the others a socket that cannot send.
    for (int i = 0; i < 60; ++i)
        m_Link->Send(megabyte);
    EXPECT_EQ(m_Events.Next(),
              GetParam() == NetworkProtocol::KCP ? "closed ERR_KcpWaitSendSizeTooLarge" : "closed ERR_SocketCantSend");
}

// Who has enough reads no further, and later gets all of it in order.
TEST_P(Transport, LetsAPeerWait)
{
    constexpr int kPayloads = 100;
    // With its number in front each payload is distinct, so a gap or a swap shows. Together they
    // are about 5 MB.
    const std::string tail(50'000, '.');
    m_Server.OnPayload = [&](GamePeer& peer, const NetToken&, NetBuffer&) {
        for (int i = 0; i < kPayloads; ++i)
            peer.Send(*Payload(std::to_string(i) + tail));
    };
    m_Server.Start();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    std::atomic<bool> isFull = false;
    std::atomic<int> asked = 0, received = 0; // it is asked once a pass
    m_Thread.Post([&] {
        // Adds 1 only while isFull is true, so `asked` counts the refusals and not the calls
        // before them.
        m_Link->IsFull = [&] { return asked += isFull, isFull.load(); };
        m_Link->RecvDoneCallback.Add([&](NetConnection&, NetBuffer&) {
            // Only the first payload sets the flag. Otherwise a later one would set it again after
            // the test has cleared it.
            if (++received > 1)
                return;
            isFull = true;
            m_Cfg->max_wait_tick4_recv = 200;
        });
    });
    m_Link->Send(Payload("question"));
    while (asked < 50) // longer than a silent peer may take
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // Fewer than all have come, so reading did stop; that the link is still open shows below,
    // where the rest arrives.
    EXPECT_LT(received, kPayloads);
    // Raised before reading goes on, so that the short limit cannot end the link while the rest is
    // on its way.
    m_Cfg->max_wait_tick4_recv = 60'000;
    isFull = false;
    for (int i = 0; i < kPayloads; ++i)
        ASSERT_EQ(m_Events.Next(), "got " + std::to_string(i) + tail);
    // Closes the link and the server here, before the locals that their callbacks hold by
    // reference are gone.
    Close();
    m_Server.Stop();
}

TEST_P(Transport, FailsWhereNobodyListens)
{
    // Open takes its address from the server, so that is started first; after Stop nobody listens
    // there.
    Serve();
    m_Server.Stop();
    m_Cfg->max_wait_tick4_connect = 500; // nobody refuses a datagram
    Open();
    EXPECT_EQ(m_Events.Next(), GetParam() == NetworkProtocol::KCP ? "failed " + kName + "ERR_ConnectTimeout"
                                                                  : "failed ConnectionRefused");
}

TEST_P(Transport, SaysWhenNobodyKnowsTheHost)
{
    const std::string scheme = GetParam() == NetworkProtocol::WebSocket ? "ws://" : "";
    // The top-level name .invalid is reserved, so no lookup finds it.
    Open(NetAddrInfo(scheme + "no.such.host.invalid", 7000, GetParam()));
    EXPECT_EQ(m_Events.Next(), "failed HostNotFound");
}

TEST_P(Transport, ComesBackEveryTimeItsServerDoes)
{
    Serve();
    Open();
    m_Thread.Post([&] { // always some messages under way
        // Each connect starts 20 messages, and each echo is sent again, so they circle until the
        // server stops.
        m_Link->ConnectDoneCallback.Add([](NetConnection& link) {
            for (int i = 0; i < 20; ++i)
                link.Send(Payload("message"));
        });
        m_Link->RecvDoneCallback.Add([](NetConnection& link, NetBuffer& data) { link.Send(Payload(TextOf(data))); });
    });
    // Skips other events, such as echoes still queued, up to the one wanted. "nothing came" ends
    // the loop too, or it would go on for ever. A failed ASSERT leaves only this lambda, not the
    // test.
    const auto until = [&](const std::string& start) {
        std::string event;
        do {
            event = m_Events.Next();
        } while (!event.starts_with(start) && event != "nothing came");
        ASSERT_TRUE(event.starts_with(start)) << event;
    };
    for (int i = 0; i < 50; ++i) {
        until("done");
        m_Link->Send(Payload("from here"));
        until("got from here");
        m_Server.Stop();
        until("closed");
        m_Server.Start();
        // The "done" for this is awaited at the start of the next round.
        m_Link->Connect();
    }
}

TEST_P(Transport, CarriesAPipeThroughTheRouter)
{
    m_Server.m_IsRouter = true;
    Serve();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    // The pipe reports to Events of its own, so that its "done" and "closed" do not mix with those
    // of the link beneath it.
    Events events;
    const NetToken game(NetTokenType::TOKEN_GAME, "gam", 1);
    auto pipe = std::make_shared<NetConnectionPipe>(m_Context, game, m_Link, "pipe");
    events.Follow(*pipe);
    pipe->Init();
    pipe->Connect();
    EXPECT_EQ(events.Next(), "done");
    pipe->Send(Payload("through the router"));
    EXPECT_EQ(events.Next(), "got through the router");
    pipe->Dispose();
    EXPECT_EQ(events.Next(), "closed BaseUtil.NetConnectionPipe(pipe).Dispose");
    m_Link->Send(Payload("straight on")); // its owner had opened it by himself
    EXPECT_EQ(m_Events.Next(), "got straight on");
}

INSTANTIATE_TEST_SUITE_P(, Transport,
                         testing::Values(NetworkProtocol::TCP, NetworkProtocol::KCP, NetworkProtocol::WebSocket),
                         [](const auto& protocol) { return ToString(protocol.param); });

// A separate fixture, so that its tests are instantiated for KCP alone and not for all three
// protocols.
class KcpTransport : public Transport {};

TEST_P(KcpTransport, LosesNothingWhenTheNetworkLosesAFifth)
{
    m_Server.m_Datagrams = {.m_Lost = 0.2, .m_Repeated = 0.1, .m_Overtaken = 0.1};
    Serve();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    // All are sent without waiting for an echo, so many are under way together. The loop below
    // then accepts each message once and in order, so a repeated datagram that got through would
    // fail it as a lost one does.
    for (int i = 0; i < 100; ++i)
        m_Link->Send(Payload("message " + std::to_string(i)));
    for (int i = 0; i < 100; ++i)
        ASSERT_EQ(m_Events.Next(), "got message " + std::to_string(i));
}
INSTANTIATE_TEST_SUITE_P(, KcpTransport, testing::Values(NetworkProtocol::KCP));

} // namespace
