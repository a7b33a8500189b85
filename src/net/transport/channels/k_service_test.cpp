// The handshake and the datagrams, seen by a server that is a plain socket.
#include "src/net/transport/channels/k_service.h"

#include "src/net/transport/net_test_base.h"

#include <boost/asio/buffer.hpp>

using namespace BaseUtil;
using Texts = std::vector<std::string>;

namespace {

constexpr uint32_t kServerId = 1001;

class KServiceTest : public NetTest {
protected:
    KServiceTest()
    {
        m_Net.ConnectDoneCallback.Add([this](NetSession&) { m_Events.push_back("done"); });
        m_Net.ErrorCallback.Add([this](NetSession&, const std::string& why) { m_Events.push_back(why); });
        m_Net.RecvDoneCallback.Add([this](NetSession&, const uint8_t* bytes, int32_t length) {
            m_Events.push_back("got " + std::string(bytes, bytes + length));
        });
        m_Session = m_Net.AddSession("127.0.0.1:" + std::to_string(m_Server.local_endpoint().port()));
        m_Session->Start();
        const std::string syn = Next();
        EXPECT_EQ(syn.size(), 5u);
        EXPECT_EQ(syn[0], 1);
        std::memcpy(&m_Id, &syn[1], sizeof(m_Id));
        EXPECT_GE(m_Id, 1000u);
    }
    ~KServiceTest() override { m_Net.Dispose(); }

    std::string Next() // the next datagram at the server; the client goes on until it comes
    {
        PassUntil([&] { return m_Server.available() > 0; });
        char datagram[8192];
        return {datagram, m_Server.receive_from(asio::buffer(datagram), m_Client)};
    }
    void Answer(const std::string& datagram) { m_Server.send_to(asio::buffer(datagram), m_Client); }
    void Lie(const std::string& datagram) { m_Stranger.send_to(asio::buffer(datagram), m_Client); }
    void Step(int milliseconds)
    {
        tessel::Clock::Advance(milliseconds * 1'000'000ll);
        m_Thread.Pass();
        m_Net.Update();
    }
    Texts NextEvents()
    {
        PassUntil([&] { return !m_Events.empty(); });
        return TakeEvents();
    }
    void Connect()
    {
        Answer(Wire(uint8_t{2}, kServerId, m_Id));
        EXPECT_EQ(NextEvents(), Texts{"done"});
    }
    std::string Message(uint32_t sn, const std::string& text) const // as the server's KCP would put it
    {
        return Wire(uint8_t{4}, kServerId, m_Id, m_Id, uint8_t{81}, uint8_t{0}, uint16_t{128}, 0, sn, 0,
                    static_cast<uint32_t>(text.size())) +
               text;
    }
    void Send(const std::string& text)
    {
        m_Session->Send(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()));
    }

    asio::io_context m_Io;
    const udp::endpoint m_Any{asio::ip::address_v4::loopback(), 0};
    udp::socket m_Server{m_Io, m_Any}, m_Stranger{m_Io, m_Any};
    udp::endpoint m_Client;
    NetContext m_RealContext{.NTSync = m_Thread, .Stat = m_Stat};
    NetInterface m_Net{m_RealContext, NetworkProtocol::KCP};
    std::shared_ptr<NetSession> m_Session;
    uint32_t m_Id = 0;
};

TEST_F(KServiceTest, AsksUntilItIsAnsweredAndThenSendsWhatWaited)
{
    Send("first");
    Send("second");
    Step(299);
    Step(1);
    EXPECT_EQ(Next(), Wire(uint8_t{1}, m_Id));
    EXPECT_EQ(m_Server.available(), 0u); // one in 300 ms
    Connect();
    const auto tick = TimeHelper::RunTicks();
    const std::string head = Wire(uint8_t{4}, m_Id, kServerId, m_Id, uint8_t{81}, uint8_t{0}, uint16_t{256}, tick);
    EXPECT_EQ(Next(), head + Wire(0, 0, 5) + "first");
    Step(10);
    EXPECT_THAT(Next(), testing::EndsWith(Wire(1, 0, 6) + "second"));

    Answer(Wire(uint8_t{2}, kServerId + 1, m_Id)); // a second ACK changes nothing
    Answer(Message(0, "answer"));
    EXPECT_EQ(NextEvents(), Texts{"got answer"});
}

TEST_F(KServiceTest, BelievesOnlyItsPeer)
{
    std::string errors;
    const BaseUtil::LogHelper::Sinks::Handler sink = [&](std::string_view line) { errors += line; };
    BaseUtil::LogHelper::LogError.Add(sink);
    Lie(Wire(uint8_t{2}, kServerId, m_Id));
    Answer(Wire(uint8_t{4}, 0, m_Id, uint8_t{1})); // a message before the ACK, from the id that it does not know yet
    Connect();
    Lie(Message(0, "forged"));
    Lie(Wire(uint8_t{3}, kServerId, m_Id, 7));
    Answer(Wire(uint8_t{3}, kServerId + 1, m_Id, 7));
    Answer(Message(0, "answer"));
    EXPECT_EQ(NextEvents(), Texts{"got answer"});
    BaseUtil::LogHelper::LogError.Remove(sink);
    const auto textOf = [](const udp::socket& socket) { return FromSystem(socket.local_endpoint()).ToString(); };
    EXPECT_THAT(errors, testing::HasSubstr("remote " + textOf(m_Server) + " does not take what comes from " +
                                           textOf(m_Stranger)))
        << "a server with two addresses looks like this";
    EXPECT_EQ(errors.find(textOf(m_Stranger)), errors.rfind(textOf(m_Stranger))) << "once is enough";
}

TEST_F(KServiceTest, GoesOnAfterDatagramsThatAreNone)
{
    Connect();
    m_Net.RecvDoneCallback.AddFront([](NetSession&, const uint8_t*, int32_t) { throw std::runtime_error("handler"); });
    for (const std::string& bad :
         {std::string(), Wire(uint8_t{0}), Wire(uint8_t{5}, 1), Wire(uint8_t{1}, 1, uint8_t{1}),
          Wire(uint8_t{2}, kServerId), Wire(uint8_t{3}, kServerId, m_Id, uint8_t{1}), Wire(uint8_t{4}, kServerId, m_Id),
          Message(0, "costs its handler an exception")})
        Answer(bad);
    Answer(Wire(uint8_t{3}, kServerId, m_Id, 102001));
    EXPECT_EQ(NextEvents(), Texts{"ERR_KcpCantConnect"});
}

TEST_F(KServiceTest, TakesWhatWaitsBeforeItHearsTheGoodBye)
{
    Connect();
    m_Session->Hold(true);
    Answer(Message(0, "last"));
    Answer(Message(1, "words"));
    Answer(Wire(uint8_t{3}, kServerId, m_Id, 0));
    PassUntil([&] { return m_Events.size() >= 3; });
    EXPECT_EQ(TakeEvents(), (Texts{"got last", "got words", "ERR_Normal"}));
}

TEST_F(KServiceTest, SaysGoodByeWithTheCodeItGot)
{
    Connect();
    Answer(Wire(uint8_t{3}, kServerId, m_Id, 7));
    EXPECT_EQ(NextEvents(), Texts{"7"});
    m_Session->Dispose();
    EXPECT_EQ(Next(), Wire(uint8_t{3}, m_Id, kServerId, 7));
}

// What is more than KCP can have under way waits in the channel, up to a limit that no real request meets.
TEST_F(KServiceTest, ReportsAPeerThatTakesNothing)
{
    Connect();
    const std::string megabyte(1 << 20, 'x');
    for (int64_t sent = 0; sent < AChannel::kMostUnsent; sent += megabyte.size())
        Send(megabyte);
    Send("x");
    EXPECT_EQ(TakeEvents(), Texts());
    Send(megabyte);
    EXPECT_EQ(TakeEvents(), Texts{"ERR_KcpWaitSendSizeTooLarge"});
}

TEST_F(KServiceTest, LeavesWhenItsLastWordsAreAcknowledged)
{
    Connect();
    Send("last words");
    m_Net.Dispose(); // with the whole service
    EXPECT_THAT(Next(), testing::EndsWith("last words"));
    Step(200);
    std::string datagram = Next();
    EXPECT_THAT(datagram, testing::EndsWith("last words")) << "the first one may be lost";
    Answer(Wire(uint8_t{4}, kServerId, m_Id, m_Id, uint8_t{82}, uint8_t{0}, uint16_t{128}, 0, 0, 1, 0));
    while (datagram[0] == 4)
        datagram = Next();
    EXPECT_EQ(datagram, Wire(uint8_t{3}, m_Id, kServerId, 0));
}

TEST_F(NetTest, AConnectThatFailsAtOnceEndsLikeAnyOther)
{
    NetContext context{.NTSync = m_Thread, .Stat = m_Stat, .CfgInfo = [this] { return m_Cfg; }};
    // The system refuses the first datagram: it is for everybody, on this machine.
    const NetAddrInfo broadcast("127.255.255.255", 7000, NetworkProtocol::KCP);
    auto link = std::make_shared<NetConnectionLink>(context, broadcast, std::make_shared<NetToken>(), "test");
    Follow(*link);
    link->Init();
    link->Connect();
    Wait(10);
    EXPECT_EQ(TakeEvents(), Texts{"failed AccessDenied"});
    link->Dispose();
}

} // namespace
