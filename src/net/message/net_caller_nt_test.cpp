/*
 * Drives NetCallerNT over a FakeConnection, without a NetCaller on top. Packets with chosen ack
 * and seq go in through Receive, what the caller sends is read back with TakeSent, and what it
 * would pass to the main thread with Received. The fixture connects but does not call GainAuth, so
 * signs of life and the resend of everything kept stay off until a test asks for them.
 */
#include "src/net/message/net_caller_nt.h"

#include "src/net/message/caller_test_base.h"

using namespace BaseUtil;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class NetCallerNTTest : public CallerTest {
protected:
    NetCallerNTTest()
        : m_Conn(std::make_shared<FakeConnection>(m_Center->Context())),
          m_Caller(std::make_shared<NetCallerNT>(m_Center->Context(), "caller"))
    {
        // Only counts the wish to connect, so that opening the link stays with the test.
        m_Caller->Install(m_Conn, [this](uint32_t) { ++m_Asked; });
        m_Conn->Init();
        m_Conn->Connect();
    }
    void TearDown() override
    {
        m_Conn->Dispose();
        CallerTest::TearDown();
    }

    void SendReliable(int count = 1)
    {
        for (int i = 0; i < count; ++i)
            m_Caller->Send(std::make_shared<SendPacket>(std::make_shared<CEventRequestZoneInfo>()));
    }
    void Receive(uint32_t ack, uint32_t seq) { m_Conn->Receive(std::make_shared<CEventReplyZoneInfo>(), ack, seq); }
    std::vector<uint32_t> TakeSent(uint32_t FakeConnection::Sent::*number = &FakeConnection::Sent::m_Seq)
    {
        std::vector<uint32_t> numbers;
        for (const auto& sent : m_Conn->TakeSent())
            numbers.push_back(sent.*number);
        return numbers;
    }
    size_t Received()
    {
        std::deque<NetCallerNT::Received> received;
        m_Caller->TakeReceived(received);
        return received.size();
    }
    NetworkReportDataDc Report()
    {
        m_Center->Stat().Send(1); // there is no report without traffic
        return *m_Center->Stat().GetReportData();
    }

    std::shared_ptr<FakeConnection> m_Conn;
    std::shared_ptr<NetCallerNT> m_Caller;
    int m_Asked = 0;
};

TEST_F(NetCallerNTTest, TakesReliableMessagesOnceAndInOrder)
{
    struct Case {
        uint32_t ack, seq;
        bool accepted;
        uint32_t answeredAck; // by the next message that we send
        uint32_t NetworkReportDataDc::*counter;
        uint32_t count;
    };
    using Counters = NetworkReportDataDc;
    SendReliable(3);
    for (uint32_t seq = 1; seq <= 4; ++seq)
        Receive(1, seq);
    ASSERT_EQ(Received(), 4u);
    for (const Case& c : {Case{0, 0, true, 4, nullptr, 0}, // unreliable, from one that has nothing of ours
                          Case{1, 7, false, 4, &Counters::lostCount, 2},     // 5 and 6 are missing
                          Case{1, 3, false, 4, &Counters::repeatCount, 2},   //
                          Case{1, 5, true, 5, nullptr, 0},                   //
                          Case{99, 6, false, 5, &Counters::rangeCount, 1},   // acknowledges what was never sent
                          Case{0, 6, false, 5, &Counters::conflictCount, 1}, // began anew, we did not
                          Case{99, 0, false, 5, &Counters::rangeCount, 1}}) {
        // Drops the counts and packets of earlier steps, so that the checks below see this case
        // alone.
        Report();
        TakeSent();
        Receive(c.ack, c.seq);
        EXPECT_EQ(Received(), c.accepted) << c.ack << " " << c.seq;
        // The next packet out carries m_Ack and so shows whether the case moved it. Nothing else
        // joins it: without auth a gap sends no sign of life, and no time passes for a resend.
        SendReliable();
        EXPECT_EQ(TakeSent(&FakeConnection::Sent::m_Ack), std::vector{c.answeredAck});
        const Counters report = Report();
        EXPECT_EQ(report.rangeCount + report.conflictCount + report.lostCount + report.repeatCount, c.count);
        EXPECT_TRUE(!c.counter || report.*c.counter == c.count) << c.ack << " " << c.seq;
    }
}

TEST_F(NetCallerNTTest, AMessageOfAnUnknownClassHoldsUpNobody)
{
    m_Conn->Receive(std::make_shared<CEventRequestZoneInfo>(), 0, 1); // servers do not send it
    // Not handed out, but m_Ack is 1 now, or the next message would count as lost.
    EXPECT_EQ(Received(), 0u);
    Receive(0, 2);
    EXPECT_EQ(Received(), 1u);
}

TEST_F(NetCallerNTTest, SendsAgainWhenThePeerMissesSomething)
{
    SendReliable(2);
    Wait(150);
    SendReliable(2);
    Wait(100);
    TakeSent();
    // Messages 1 and 2 are 250 ms old, 3 and 4 only 100. This ack removes 1, which is news and
    // stops any resend; the same ack once more is none, so 2 goes out and 3 ends the loop.
    Receive(1, 0);
    EXPECT_THAT(TakeSent(), IsEmpty()) << "the peer has news";
    Receive(1, 0);
    EXPECT_THAT(TakeSent(), ElementsAre(2)) << "the others are too young";
    Wait(200);
    Receive(1, 1);
    Receive(2, 1); // a repeated message still acknowledges
    EXPECT_THAT(TakeSent(), ElementsAre(2, 3, 4));
    Wait(200);
    Receive(2, 0);
    EXPECT_THAT(TakeSent(), ElementsAre(3, 4));
    // The longest wait was that of 3 and 4: first sent at 150, sent again at 450.
    EXPECT_EQ(Report().maxResendWaitTick, 300u);
}

TEST_F(NetCallerNTTest, WaitsForTheConnectionAndTheServersTrust)
{
    m_Conn->Down("cable");
    SendReliable(2);
    m_Caller->Send(std::make_shared<SendPacket>(std::make_shared<CEventPushAlive_>())); // lost
    // m_State stays Disconnected here, so each of the three sends asks; only the two reliable ones
    // get a number and are kept.
    EXPECT_EQ(m_Asked, 3);
    m_Conn->Connect();
    EXPECT_THAT(TakeSent(), IsEmpty());
    m_Caller->GainAuth();
    // The second call finds the flag set and sends nothing, so 1 and 2 leave once.
    m_Caller->GainAuth();
    EXPECT_THAT(TakeSent(), ElementsAre(1, 2));
    m_Caller->Reset(1);
    m_Caller->LostAuth();
    m_Caller->GainAuth();
    SendReliable();
    EXPECT_THAT(TakeSent(), ElementsAre(1)) << "numbers begin anew, and nothing old goes out";
}

TEST_F(NetCallerNTTest, SignsOfLifeKeepNoLinkThatOnlyAPipeWanted)
{
    m_Conn->Down("cable");
    m_Conn->OpenNT(); // as a pipe does
    m_Caller->GainAuth();
    m_Caller->Alive();
    m_Conn->Receive(std::make_shared<CEventPushAlive_>(), 0, 0);
    // The sign of life and the answer to the peer's one go through SendEventNT directly; Keep is
    // called only in Send.
    EXPECT_EQ(m_Conn->TakeSent().size(), 2u);
    EXPECT_FALSE(m_Conn->IsWanted());
    SendReliable();
    EXPECT_TRUE(m_Conn->IsWanted());
}

TEST_F(NetCallerNTTest, SignsOfLifeMeasureTheRoundTrip)
{
    auto answer = std::make_shared<CEventPushAck_>();
    auto alive = std::make_shared<CEventPushAlive_>();
    m_Caller->Alive();
    m_Conn->Receive(alive, 0, 0);
    EXPECT_THAT(m_Conn->TakeSent(), IsEmpty()) << "not before the server knows us";
    m_Caller->GainAuth();
    m_Caller->Alive();
    m_Conn->Receive(alive, 0, 0);
    EXPECT_THAT(m_Conn->TakeSent(), ElementsAre(FakeConnection::Sent{11, 0, 0, 0}, FakeConnection::Sent{12, 0, 0, 0}));
    EXPECT_EQ(m_Caller->GetAvgDelay(), 0);

    Wait(1000);
    for (uint32_t delay : {100u, 200u, 400u}) {
        answer->tick = TimeHelper::RunTicks() - delay;
        m_Conn->Receive(answer, 0, 0);
    }
    EXPECT_FLOAT_EQ(m_Caller->GetAvgDelay(), 300); // (100 + 2·200 + 4·400) / 7
    // The samples are dated back by their own delay, so their ages are now 9950, 10050 and 10250:
    // only the first is under 10000.
    Wait(9850);
    EXPECT_FLOAT_EQ(m_Caller->GetAvgDelay(), 100); // the others are older than ten seconds
    // More than the 32 samples that are kept, so the earlier 100 is pushed out.
    for (int i = 0; i < 200; ++i) {
        answer->tick = TimeHelper::RunTicks() - 50;
        m_Conn->Receive(answer, 0, 0);
    }
    EXPECT_FLOAT_EQ(m_Caller->GetAvgDelay(), 50);
    EXPECT_EQ(Received(), 0u);
}

} // namespace
