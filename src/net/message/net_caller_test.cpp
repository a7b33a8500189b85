/*
 * Checks NetCaller from the side of the tasks that call it and the handlers that listen to it,
 * again over a FakeConnection. A task started with StartCall waits in CallOnce; Reply puts the
 * server's answer on the connection, and a Frame hands it out and lets the task run on. Callbacks
 * and tasks append their words to m_Trace, so one string shows both what happened and in which
 * order. Timeouts are checked to the millisecond, so the order of Wait and Frame in a test
 * matters.
 */
#include "src/net/message/net_caller.h"

#include "src/net/message/caller_test_base.h"

using namespace BaseUtil;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Opens Install to the tests and inherits the constructors.
struct TestCaller : NetCaller {
    using NetCaller::Install;
    using NetCaller::NetCaller;
};

// Stands for a message that the server sends unasked. A test that receives one first registers it
// under 3001, so that the factory can make it from the data.
struct Push : BuiltInMessage<Push, 3001, CSvrPushEvent> {
    using Fields = ProtoBufLevel<CSvrPushEvent>;
};

class NetCallerTest : public CallerTest {
protected:
    NetCallerTest() : m_Caller(m_Center->CallCenter().AddCaller<TestCaller>("test"))
    {
        m_Conn = std::make_shared<FakeConnection>(m_Center->Context());
        m_Caller->Install(m_Conn);
        m_Caller->Init();
        // Gains auth as soon as the link is up, so that waiting requests leave at once. A test
        // about missing auth has to clear this handler first.
        m_Caller->ConnectDoneCallback.Add([this](NetCaller::Ref it) {
            m_Trace += "done ";
            it->GainAuth();
        });
        m_Caller->ConnectFailedCallback.Add(
            [this](NetCaller::Ref, const std::string& why) { m_Trace += "failed:" + why + " "; });
        m_Caller->ConnectClosedCallback.Add(
            [this](NetCaller::Ref, const std::string& why) { m_Trace += "closed:" + why + " "; });
        m_Caller->CallBeginCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) { m_Trace += "begin "; });
        m_Caller->CallEndCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) { m_Trace += "end "; });
        m_Caller->CallTimelongCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) { m_Trace += "long "; });
        m_Caller->CallTimeoutCallback.Add([this](NetCaller::Ref) { m_Trace += "timeout "; });
        m_Caller->ReceiveDoneCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) { m_Trace += "received "; });
        LogHelper::LogWarning.Add(m_OnWarning);
    }
    // The handler uses this object, so it must be off the list before the members go.
    ~NetCallerTest() override { LogHelper::LogWarning.Remove(m_OnWarning); }

    // A static coroutine with its parameters by value: they live in its frame, whereas a lambda's
    // captures or a reference could be gone when the task runs on.
    static tessel::Routine CallOnce(NetCallerTest* test, std::string name, bool sync, uint32_t timeout)
    {
        co_await test->m_Caller->Call(std::make_shared<CEventRequestZoneInfo>(), sync, timeout);
        // After the wait the outcome lies in the data of the task itself, and its name goes into
        // the trace, as in a:Normal.
        auto call = std::any_cast<std::shared_ptr<NetCallInfo>>(TaskManager::Instance()->CurTask()->Data());
        test->m_Trace += name + ":" + std::string(NameOf(call->CallRes)) + " ";
    }
    int32_t StartCall(std::string name, bool sync = false, uint32_t timeout = 1000)
    {
        return m_Tasks->StartTask(CallOnce(this, std::move(name), sync, timeout));
    }
    void Reply(uint32_t ack, uint32_t seq, uint32_t serial)
    {
        m_Conn->Receive(std::make_shared<CEventReplyZoneInfo>(), ack, seq, serial);
    }
    std::string TakeTrace() { return std::exchange(m_Trace, ""); }
    static constexpr int32_t kRequest = 2012, kAlive = 11, kAnswer = 12;

    std::shared_ptr<TestCaller> m_Caller;
    std::shared_ptr<FakeConnection> m_Conn;
    std::string m_Trace, m_Warnings;
    const LogHelper::Sinks::Handler m_OnWarning = [this](std::string_view line) { m_Warnings += line; };
};

TEST_F(NetCallerTest, ATaskGetsItsReply)
{
    StartCall("a", true); // connects by itself; the request goes out when the server knows us
    EXPECT_EQ(TakeTrace(), "begin done ");
    EXPECT_THAT(m_Conn->TakeSent(), ElementsAre(FakeConnection::Sent{kRequest, 0, 1, 1}));
    Reply(1, 1, 1);
    Frame();
    EXPECT_EQ(TakeTrace(), "received end a:Normal ");
}

TEST_F(NetCallerTest, RepliesCountAlsoWhenTheServerLeavesAtOnce)
{
    m_Caller->ConnectClosedCallback.Add(
        [](NetCaller::Ref it, const std::string&) { it->ResetCall(CallResultType::ConnectClosed); });
    for (const char* name : {"a", "b", "c"})
        StartCall(name);
    Reply(3, 1, 1);
    Reply(3, 2, 2);
    m_Conn->Down("gone");
    // The second reply waits until a has run, hence two frames. b has its reply when the reset
    // comes and keeps Normal; only c, which got none, ends as ConnectClosed.
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "done received a:Normal received closed:gone b:Normal c:ConnectClosed ");
}

TEST_F(NetCallerTest, NothingIsHandedOutBetweenAReplyAndItsTask)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    m_Caller->RegisterPushHandler(typeid(Push), [this](const std::shared_ptr<CPushEvent>&) { m_Trace += "push "; });
    StartCall("a");
    const int32_t second = StartCall("b");
    Reply(2, 1, 1);
    m_Conn->Receive(std::make_shared<Push>(), 2, 2);
    Reply(2, 3, 2);
    m_Conn->Receive(std::make_shared<Push>(), 2, 4);
    TakeTrace();
    Frame();
    EXPECT_EQ(TakeTrace(), "received a:Normal ");
    // Update alone runs no task: after the push and b's reply the rest has to wait for b.
    m_Center->Update(tick_t(true));
    EXPECT_EQ(TakeTrace(), "received push received ");
    m_Tasks->FindTask(second)->Stop(); // it will never run on: the others must not wait for it
    Frame();
    EXPECT_EQ(TakeTrace(), "received push ");
}

TEST_F(NetCallerTest, AFailingPushHandlerKeepsNothingWaiting)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    // Throws a string, which a catch of std::exception would let through.
    m_Caller->RegisterPushHandler(typeid(Push), [](const std::shared_ptr<CPushEvent>&) { throw std::string("x"); });
    StartCall("a", false, 0);
    m_Conn->Receive(std::make_shared<Push>(), 1, 1);
    m_Conn->Receive(std::make_shared<Push>(), 1, 2);
    TakeTrace();
    Frame();
    EXPECT_EQ(TakeTrace(), "received received a:CallTimeout ");
}

// A peer must not fill the log, whatever its messages meet here.
TEST_F(NetCallerTest, AFailingPushHandlerWritesAFewLines)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    m_Caller->RegisterPushHandler(typeid(Push), [](const std::shared_ptr<CPushEvent>&) { throw std::string("x"); });
    m_Caller->Connect();
    for (uint32_t seq = 1; seq <= 500; ++seq)
        m_Conn->Receive(std::make_shared<Push>(), 0, seq);
    std::vector<std::string> entries;
    const tessel::Delegate<void(const tessel::LogEntry&)> listen = [&](const tessel::LogEntry& entry) {
        entries.push_back(entry.m_Stack);
    };
    tessel::Log::s_OnEntry.Add(listen);
    // One frame hands out only so much, so this runs until all 500 have met the throwing handler.
    while (m_Caller->HasReceived())
        Frame();
    tessel::Log::s_OnEntry.Remove(listen);
    ASSERT_EQ(entries.size(), 11u) << "ten, and the hundredth";
    EXPECT_THAT(entries.back(), testing::EndsWith(", 100 of these so far"));
}

TEST_F(NetCallerTest, ADeletedCallerConnectsToNobodyAndSaysSo)
{
    m_Center->CallCenter().DelCaller("test", "");
    EXPECT_FALSE(m_Caller->SetLinkConn({"127.0.0.1", 7000}));
    EXPECT_THAT(m_Warnings, testing::HasSubstr("deleted"));
    m_Caller->Connect();
    EXPECT_TRUE(m_Caller->IsDisconnected());
}

struct Panel : tessel::Object {
    void OnPush(const std::shared_ptr<CPushEvent>&) { ADD_FAILURE() << "it is gone"; }
};

TEST_F(NetCallerTest, APushFindsNoHandlerWhoseObjectIsGone)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    auto* panel = new Panel;
    m_Caller->RegisterPushHandler(typeid(Push), {panel, &Panel::OnPush});
    // Gone before the message comes: the handler must not be run on the dead object, while
    // ReceiveDoneCallback still hears of the message.
    tessel::DestroyNow(panel);
    m_Caller->Connect();
    m_Conn->Receive(std::make_shared<Push>(), 0, 1);
    Frame();
    EXPECT_EQ(TakeTrace(), "done received ");
}

TEST_F(NetCallerTest, SynchronousCallsAskTheirOwnerWhenTheyTakeLong)
{
    StartCall("a", true, 8000);
    StartCall("b", false, 1000);
    TakeTrace();
    // Half a second makes a synchronous call long: nothing at 499, once at 500 for a, and nothing
    // for b, which is not synchronous. The second frame does not report it again.
    Wait(499);
    Frame();
    EXPECT_EQ(TakeTrace(), "");
    Wait(1);
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "long ");
    EXPECT_TRUE(m_Caller->IsCallTimelong());
    Wait(500);
    Frame();
    EXPECT_EQ(TakeTrace(), "b:CallTimeout ");
    // The frame comes before each wait: the clock reaches 1000 + 7 times 1000 = 8000, a's timeout,
    // but no frame sees that until c has started.
    for (int second = 0; second < 7; ++second) {
        Frame();
        Wait(1000);
    }
    StartCall("c", false, 0);
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "timeout ") << "from then on the clock stands still";
    EXPECT_THAT(m_Warnings, testing::HasSubstr("ResetCallTimeout")) << "nobody has decided yet";
    // Starts the clock again: half a second later a counts as long once more, and c with its
    // timeout of 0 ends.
    m_Caller->ResetCallTimeout();
    Wait(500);
    Frame();
    EXPECT_EQ(TakeTrace(), "long c:CallTimeout ");
    m_Caller->ResetCall(CallResultType::CallTimeout);
    Frame();
    EXPECT_EQ(TakeTrace(), "end a:CallTimeout ");
}

TEST_F(NetCallerTest, AReplyThatWaitsIsNotTooLate)
{
    StartCall("a", false, 1000);
    StartCall("b", false, 1000);
    Reply(2, 1, 1);
    Reply(2, 2, 2);
    TakeTrace();
    Wait(1000);
    m_Center->Update(tick_t(true)); // b's reply waits until a has run
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "received a:Normal received b:Normal ");
}

// A phone stops us in the background: the reply may have come long ago.
TEST_F(NetCallerTest, NoCallTimesOutBeforeItsReplyCouldBeRead)
{
    StartCall("a", false, 1000);
    StartCall("b", false, 1000);
    TakeTrace();
    m_Center->NTSync().Pass();
    // Twenty times the timeout of both calls, yet neither may end, as no reply could be read in
    // this time.
    Wait(20'000);
    m_Center->NTSync().Pass();
    Frame();
    EXPECT_EQ(TakeTrace(), "");
    Reply(1, 1, 1);
    m_Center->NTSync().Pass(); // finds nothing more
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "received a:Normal ");
    Wait(1000);
    Frame();
    EXPECT_EQ(TakeTrace(), "b:CallTimeout ") << "it had its time once more";
}

TEST_F(NetCallerTest, AConnectionThatCameUpWhileThePlayerWasAwayServesHim)
{
    m_Conn->m_UpAtOnce = false;
    StartCall("a", false, 8000);
    // Far beyond the 8000 of the call, which could not be sent yet and so must not have ended.
    Wait(35'000);
    m_Conn->Up();
    Frame();
    Reply(1, 1, 1);
    Frame();
    EXPECT_EQ(TakeTrace(), "done received a:Normal ");
}

TEST_F(NetCallerTest, AFrameThatTakesLongGivesASilentServerNoMoreThanItTook)
{
    StartCall("a", false, 5000);
    TakeTrace();
    // The frame of 1200 does not count against the call: four times 1000 and 999 make 4999, so one
    // more millisecond reaches the 5000.
    for (const int frame : {1000, 1000, 1000, 1000, 1200, 999}) {
        Wait(frame);
        Frame();
    }
    EXPECT_EQ(TakeTrace(), "");
    Wait(1);
    Frame();
    EXPECT_EQ(TakeTrace(), "a:CallTimeout ");
}

// The first picture after a sleep often takes long.
TEST_F(NetCallerTest, ASlowFrameRightAfterASleepTakesNoCallItsTime)
{
    StartCall("a", false, 5000);
    TakeTrace();
    m_Center->NTSync().Pass();
    Wait(20'000);
    m_Center->NTSync().Pass();
    Frame();
    m_Center->NTSync().Pass(); // finds nothing more
    Wait(1100);
    Frame();
    Wait(900);
    Frame();
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(NetCallerTest, ACallThatWaitsForGainAuthSaysSoWhenItTimesOut)
{
    std::string told;
    const tessel::Delegate<void(const tessel::LogEntry&)> listen = [&](const auto& entry) { told += entry.m_Text; };
    tessel::Log::s_OnEntry.Add(listen);
    const auto timeOut = [&](bool sync) {
        StartCall("a", sync, 1000);
        Wait(1000);
        Frame();
        return std::exchange(told, "");
    };
    m_Caller->Connect();
    EXPECT_EQ(timeOut(false), "") << "this one was sent, and nobody answered";
    m_Caller->Disconnect("again");
    m_Caller->ConnectDoneCallback.Clear(); // the script means to call it after its login
    m_Caller->LostAuth();
    // The link comes up, but with the handler cleared nobody calls GainAuth, so the request never
    // leaves and the log names the reason.
    EXPECT_THAT(timeOut(true), testing::HasSubstr("waits for GainAuth"));
    tessel::Log::s_OnEntry.Remove(listen);
}

TEST_F(NetCallerTest, WhoLiesBehindGivesTheServerItsTimeOnceMore)
{
    StartCall("a", false, 1000);
    StartCall("b", false, 1000);
    TakeTrace();
    m_Conn->m_IsHeld = true; // too much waits: the reply is still in the socket
    // Past the timeout, but the held connection gives both calls a new 1000 from the next frame:
    // 999 is too little, and with 1 more b runs out.
    Wait(5000);
    Frame();
    Wait(999);
    Frame();
    EXPECT_EQ(TakeTrace(), "");
    Reply(1, 1, 1);
    Wait(1);
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "received a:Normal b:CallTimeout ");
}

TEST_F(NetCallerTest, AReplyToACallThatWasResetEndsNoNewCall)
{
    StartCall("a");
    m_Caller->ResetCall(CallResultType::CallReset);
    StartCall("b");
    // Serial 1 belonged to a, so the late reply is reported but does not end b.
    Reply(1, 1, 1); // late
    TakeTrace();
    Frame();
    Frame();
    EXPECT_EQ(TakeTrace(), "a:CallReset received ");
    EXPECT_EQ(m_Caller->CallRemaining(), 1);
    EXPECT_THAT(m_Conn->TakeSent(),
                ElementsAre(FakeConnection::Sent{kRequest, 0, 1, 1}, FakeConnection::Sent{kRequest, 0, 1, 2}));

    // On the next connection the numbers begin anew: what has arrived on the old one belongs to nobody.
    Reply(1, 2, 1);
    m_Caller->LostAuth();
    m_Caller->Reset("again");
    // c takes serial 1 again, the same that the waiting reply bears. The m_Resets stored with a
    // received message is what can tell them apart.
    StartCall("c");
    Frame();
    Frame();
    EXPECT_EQ(m_Caller->CallRemaining(), 1);
    EXPECT_THAT(m_Conn->TakeSent(), ElementsAre(FakeConnection::Sent{kRequest, 0, 1, 1}));
}

// The player's picture goes on, and the end of the connection is told when all that came before is handed out.
TEST_F(NetCallerTest, AFloodIsHandedOutOverManyFrames)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    // Each push costs 1 ms, and the first frame stops after four of the six.
    m_Caller->RegisterPushHandler(typeid(Push), [this](const std::shared_ptr<CPushEvent>&) {
        m_Trace += "push ";
        Wait(1);
    });
    m_Caller->Connect();
    for (uint32_t seq = 1; seq <= 6; ++seq)
        m_Conn->Receive(std::make_shared<Push>(), 0, seq);
    TakeTrace();
    Frame();
    EXPECT_EQ(TakeTrace(), "received push received push received push received push ");
    // Down hands out the last two at once, without a frame, so that the end comes after them.
    m_Conn->Down("gone");
    EXPECT_EQ(TakeTrace(), "received push received push closed:gone ");
}

// A pipe of another caller opens the link anew while this one still hands out what came before.
TEST_F(NetCallerTest, AnEndIsToldBeforeTheNextBeginning)
{
    m_Caller->Connect();
    m_Caller->CallRecovering(); // a script is busy with a reply
    m_Conn->Receive(std::make_shared<CEventReplyZoneInfo>(), 0, 1);
    m_Conn->Down("gone");
    EXPECT_EQ(TakeTrace(), "done ");
    // The busy script holds back the reply, but not the news of the link: the end is told before
    // the new beginning, and the reply only after CallRecovered.
    m_Conn->OpenNT();
    EXPECT_EQ(TakeTrace(), "closed:gone done ");
    m_Caller->CallRecovered();
    Frame();
    EXPECT_EQ(TakeTrace(), "received ");
    EXPECT_TRUE(m_Caller->IsConnected());
}

TEST_F(NetCallerTest, TheServerWaitsWhileTooMuchIsNotHandedOut)
{
    NetMessageFactory::RegisterMessage<Push>(3001);
    m_Caller->Connect();
    EXPECT_FALSE(m_Conn->IsFull());
    uint32_t seq = 0;
    // A message counts at least 200 bytes and the limit is 1048576, so at most 5243 messages fill
    // it; the bound of 100'000 only keeps a failing test from running on.
    while (seq < 100'000 && !m_Conn->IsFull())
        m_Conn->Receive(std::make_shared<Push>(), 0, ++seq);
    EXPECT_GT(seq, 1000u);
    EXPECT_TRUE(m_Conn->IsFull());
    Frame();
    EXPECT_FALSE(m_Conn->IsFull());
}

TEST_F(NetCallerTest, ACallThatWasResetConnectsNobody)
{
    // Sends from a second thread, which join ends before this one adopts the network work. The
    // wish to connect carries the count of resets of its time, so a Reset ahead of the frame makes
    // it void.
    std::thread([&] {
        m_Center->NTSync().Adopt();
        m_Caller->Push(std::make_shared<Push>());
    }).join(); // its wish waits for a frame
    m_Center->NTSync().Adopt();
    m_Caller->Reset("never mind");
    Frame();
    EXPECT_TRUE(m_Caller->IsDisconnected());
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(NetCallerTest, CallbacksMayCallResetAndDelete)
{
    m_Caller->CallEndCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) {
        if (m_Caller->CallRemaining() < 3)
            StartCall("again", true);
    });
    StartCall("a", true);
    m_Caller->ResetCall(CallResultType::CallReset); // the new call is none of those that it ends
    EXPECT_EQ(m_Caller->CallRemaining(), 1);
    m_Caller->ConnectClosedCallback.Add([this](NetCaller::Ref it, const std::string&) {
        it->Connect();
        m_Center->CallCenter().DelCaller("test", "");
    });
    TakeTrace();
    // The handler connects and deletes the caller from inside the news of the end. Deleting ends
    // the open call, whose callback starts one more, and that one must end as well: hence
    // again:CallReset twice.
    m_Conn->Down("x");
    EXPECT_EQ(m_Center->CallCenter().GetCaller("test"), nullptr);
    Frame();
    EXPECT_EQ(TakeTrace(), "closed:x done end closed:(anonymous namespace).TestCaller(test).Dispose a:CallReset "
                           "again:CallReset again:CallReset ");
}

} // namespace
