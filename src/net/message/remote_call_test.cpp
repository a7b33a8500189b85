// Callers against a real server over loopback, on their real threads.
#include "src/net/message/net_center.h"

#include "engine/core/log.h"
#include "engine/scene/engine.h"
#include "engine/scene/scene_object.h"
#include "src/net/message/caller_test_base.h"
#include "src/net/message/wire_test_base.h"
#include "tools/publisher/message_server.h"

#include <future>
#include <gmock/gmock.h>

using namespace BaseUtil;

namespace {

struct Numbered : BuiltInMessage<Numbered, 3100, CSvrPushEvent> { // reliable, whoever sends it
    int32_t number = 0;
    using Fields = ProtoBufLevel<CSvrPushEvent, 1, &Numbered::number>;
};

struct LightQuestion : CEventRequestGetVersionInfo2 { // as scripts may register theirs
    bool Reliable() const override { return false; }
};

// The tests play the main thread: callbacks come when they run frames through Until, or Update by
// hand, and not during a plain wait.
class RemoteCall : public testing::Test {
protected:
    RemoteCall()
    {
        EXPECT_EQ(tessel::Engine::Start({}), "");
        m_Tasks = (new tessel::SceneObject("boot"))->Add<TaskManager>();
        BootProbe::s_Phase = BootPhase::Running;
        SingletonManager::OnApplicationStart(); // a test before may have ended it
        m_Center = NetCenter::Instance();
        m_Center->Init();
        NetMessageFactory::RegisterMessage<Numbered>(3100);
        m_Caller = m_Center->CallCenter().AddCaller<NetCaller>("VersionService.bulletin");
        m_Caller->Init();
        // There is no login here, so authority is given as soon as the link is up.
        m_Caller->ConnectDoneCallback.Add([](NetCaller::Ref it) { it->GainAuth(); });
        // Unless m_IsStubborn is set, a failed connect ends the waiting calls with ConnectFailed,
        // which Ask then returns.
        m_Caller->ConnectFailedCallback.Add([this](NetCaller::Ref it, const std::string& why) {
            m_End = why;
            m_IsStubborn ? it->Connect() : it->ResetCall(CallResultType::ConnectFailed);
        });
        m_Caller->ConnectClosedCallback.Add([this](NetCaller::Ref it, const std::string& why) {
            m_End = why;
            it->LostAuth();
            m_IsStubborn ? it->Connect() : it->ResetCall(CallResultType::ConnectClosed);
        });
    }
    void TearDown() override
    {
        m_Center->DestroySingleton();
        tessel::Engine::Stop();
        BootProbe::s_Phase = BootPhase::NotStarted;
    }

    // Checks the condition before each frame, so one that holds already runs none. False after 60
    // seconds: a test fails in place of hanging.
    template <class F>
    bool Until(F condition) // runs frames meanwhile
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            m_Center->Update(tick_t(true));
            tessel::Engine::RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }

    // Static, with the test as a parameter: the pointer is copied into the coroutine's frame and
    // stays good across the co_await.
    static tessel::Routine AskVersion(RemoteCall* test, uint32_t timeout)
    {
        const auto request =
            test->m_IsReliable ? std::make_shared<CEventRequestGetVersionInfo2>() : std::make_shared<LightQuestion>();
        // The exchange clears m_IsSync before Call runs, so the flag holds for one question, even
        // if a callback starts another from inside this Call.
        co_await test->m_Caller->Call(request, std::exchange(test->m_IsSync, false), timeout);
        test->m_Call = std::any_cast<std::shared_ptr<NetCallInfo>>(TaskManager::Instance()->CurTask()->Data());
    }
    // m_Call is not reset here. Before a second Ask a test must reset it, or Until is satisfied at
    // once and the old result is returned.
    std::string_view Ask(uint32_t timeout = 60000) // how the call ended
    {
        m_Tasks->StartTask(AskVersion(this, timeout));
        return Until([&] { return m_Call; }) ? NameOf(m_Call->CallRes) : "never";
    }

    tessel::Ref<TaskManager> m_Tasks;
    NetCenter* m_Center;
    std::shared_ptr<NetCaller> m_Caller;
    std::shared_ptr<NetCallInfo> m_Call; // when it is over
    std::string m_End;                   // why the connection ended last
    bool m_IsStubborn = false;           // tries again in place of giving up
    bool m_IsReliable = true;            // what it asks
    bool m_IsSync = false;               // the next call
};

// The parameter is the transport: the same question and reply must cross TCP, KCP and WebSocket.
class VersionQuery : public RemoteCall, public testing::WithParamInterface<NetworkProtocol> {};

TEST_P(VersionQuery, ATaskGetsItsReply)
{
    MessageServer server(GetParam());
    server.m_Version->version_info.res_version = "77";
    server.m_Version->enable_native_download = true;
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    ASSERT_EQ(Ask(), "Normal");
    auto reply = std::dynamic_pointer_cast<CEventReplyGetVersionInfo2>(m_Call->RepMsg);
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->version_info.res_version, "77");
    EXPECT_TRUE(reply->enable_native_download);
}

INSTANTIATE_TEST_SUITE_P(, VersionQuery,
                         testing::Values(NetworkProtocol::TCP, NetworkProtocol::KCP, NetworkProtocol::WebSocket),
                         [](const auto& protocol) { return ToString(protocol.param); });

// Handshake, question and answer may each lose a datagram and need it sent again; the call must
// still end as Normal.
TEST_F(RemoteCall, OverKcpThatLosesAFifthOfItsDatagrams)
{
    MessageServer server(NetworkProtocol::KCP);
    server.m_Datagrams.m_Lost = 0.2;
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    EXPECT_EQ(Ask(), "Normal");
}

// The caller has no link of its own: it talks through the connection of the caller named gateway,
// and deleting that one must end it with the gateway's reason.
TEST_F(RemoteCall, ThroughThePipeOfAnotherCaller)
{
    MessageServer server(NetworkProtocol::TCP);
    server.m_IsRouter = true;
    server.Start();
    auto proxy = m_Center->CallCenter().AddCaller<NetCaller>("gateway");
    proxy->SetLinkConn(server.Address());
    m_Caller->SetPipe2Conn(NetToken(NetTokenType::TOKEN_GAME, "gam", 1), "gateway");
    m_Caller->CallBeginCallback.Add([this](NetCaller::Ref, NetCaller::MessageRef) { // what it asks leaves first
        m_Tasks->StartTask(AskVersion(this, 60'000));
    });
    // Meant for the question of Ask alone: AskVersion clears the flag, so the one started from the
    // callback is asked without it.
    m_IsSync = true;
    EXPECT_EQ(Ask(), "Normal");
    // Both questions write m_Call, so Ask returns when either is over. The other may still be
    // open, hence the count is polled down to zero.
    EXPECT_TRUE(Until([&] { return m_Caller->CallRemaining() == 0; }));
    EXPECT_TRUE(Until([&] { return proxy->IsConnected(); }));
    m_Center->CallCenter().DelCaller("gateway", "over"); // takes the pipe along
    EXPECT_TRUE(Until([&] { return m_Caller->IsDisconnected(); }));
    EXPECT_EQ(m_End, "BaseUtil.NetCaller(gateway).Dispose");
}

// The gateway gets no Connect of its own here; the pipe brings its link up. Once the gateway has
// pushed something itself, losing the pipe must not close that link.
TEST_F(RemoteCall, ALinkThatAPipeBroughtUpStaysForWhatItsOwnerAsks)
{
    MessageServer server(NetworkProtocol::TCP);
    server.m_IsRouter = true;
    server.Start();
    auto proxy = m_Center->CallCenter().AddCaller<NetCaller>("gateway");
    proxy->SetLinkConn(server.Address());
    m_Caller->SetPipe2Conn(NetToken(NetTokenType::TOKEN_GAME, "gam", 1), "gateway");
    ASSERT_EQ(Ask(), "Normal");
    ASSERT_TRUE(Until([&] { return proxy->IsConnected(); }));
    proxy->ConnectClosedCallback.Add([this](NetCaller::Ref, const std::string& why) { m_End = why; });
    proxy->Push(std::make_shared<CEventPushAlive_>());
    m_Center->CallCenter().DelCaller(m_Caller->Key(), "over");
    // Deleting the first caller may have written its own end here. From now on a text means that
    // the gateway's link has closed.
    m_End.clear();
    m_Call.reset();
    m_Caller = proxy;
    EXPECT_EQ(Ask(), "Normal");
    EXPECT_EQ(m_End, "");
}

// A screen is closed while its first answer is under way, and opened again. Its caller is a new one, the link is not.
class RepliesToAnEarlierCaller : public RemoteCall, public testing::WithParamInterface<bool> {};

// The server leaves the first question open until the second arrives, then answers the first with
// goods and the second with money. The new caller must take money, though both come over the same
// link and for the same service.
TEST_P(RepliesToAnEarlierCaller, AnswerNobodyElse)
{
    GameServer server(NetworkProtocol::TCP);
    server.m_IsRouter = true;
    std::atomic<int> asked = 0;
    uint32_t first = 0, seq = 0;
    server.OnPayload = [&](GamePeer& peer, const NetToken& service, NetBuffer& payload) {
        EventPacket question([](int32_t) { return std::make_shared<CEventRequestGetVersionInfo2>(); });
        ASSERT_TRUE(NetPacket::Data2Pack(payload, question));
        const auto reply = [&](uint32_t serial, const char* text) {
            const auto msg = std::make_shared<CEventReplyGetVersionInfo2>();
            msg->version_info.res_version = text;
            SendPacket pack(msg);
            // Both answers acknowledge the question just received; only the serial tells which one
            // they answer.
            pack.ack = question.seq.load();
            pack.seq = ++seq;
            pack.serial = serial;
            NetBuffer data;
            ASSERT_TRUE(NetPacket::Pack2Data(pack, data));
            peer.Send(data, service);
        };
        if (++asked == 1) {
            first = question.serial;
            return;
        }
        if (asked == 2) {
            // With false, goods has seq 1 and money seq 2. With true the count restarts and money
            // has seq 1 as well, so seq alone does not tell the two apart.
            reply(first, "goods");
            seq = GetParam() ? 0 : seq; // with a new caller its numbers may begin anew, too
        }
        reply(question.serial, "money");
    };
    server.Start();
    // Connected by itself, before any pipe, so that the link outlives the first caller.
    const auto gateway = m_Center->CallCenter().AddCaller<NetCaller>("gateway");
    gateway->SetLinkConn(server.Address());
    gateway->Connect();
    const NetToken shop(NetTokenType::TOKEN_GAME, "gam", 1);
    m_Caller->SetPipe2Conn(shop, "gateway");
    m_Tasks->StartTask(AskVersion(this, 60'000));
    ASSERT_TRUE(Until([&] { return asked == 1; }));

    m_Center->CallCenter().DelCaller(m_Caller->Key(), "closed");
    // The deletion ends the open call. Waiting for that matters: a first task still running could
    // write m_Call later and pass for the next question's.
    ASSERT_TRUE(Until([&] { return m_Call != nullptr; }));
    m_Caller = m_Center->CallCenter().AddCaller<NetCaller>(m_Caller->Key());
    m_Caller->ConnectDoneCallback.Add([](NetCaller::Ref it) { it->GainAuth(); });
    m_Caller->SetPipe2Conn(shop, "gateway");
    m_Caller->Connect();
    ASSERT_TRUE(Until([&] { return m_Caller->IsConnected(); }));
    // The unreliable question is the second at the server and so meets the late goods; the
    // reliable one, the third, gets money alone.
    for (const bool isReliable : {false, true}) {
        m_IsReliable = isReliable;
        m_Call.reset();
        ASSERT_EQ(Ask(), "Normal");
        EXPECT_EQ(dynamic_cast<CEventReplyGetVersionInfo2&>(*m_Call->RepMsg).version_info.res_version, "money");
    }
    // The server was declared first and so is destroyed last, after the locals that its handler
    // refers to. It is stopped here, while they still live.
    server.Stop();
}
INSTANTIATE_TEST_SUITE_P(, RepliesToAnEarlierCaller, testing::Bool());

// A reply with the right envelope and checksum, and these fields.
struct Liar : CCallReplyEvent {
    explicit Liar(std::string hex) : m_Fields(FromHex(hex)) {}
    int32_t CLSID() const override { return 2013; }
    void SaveFields(NetOutStream& outs) const override { outs.Write(m_Fields, false); }
    NetBuffer m_Fields;
};

// The cut is made after packing: with cut = 3 the finished packet loses its last three bytes, and
// nothing in the rest is adjusted to that.
void Answer(GamePeer& peer, std::shared_ptr<NetMessage> msg, int32_t cut = 0)
{
    SendPacket pack(std::move(msg));
    pack.ack = pack.seq = pack.serial = 1;
    NetBuffer data;
    ASSERT_TRUE(NetPacket::Pack2Data(pack, data));
    data.ResetTo(data.length() - cut);
    peer.Send(data);
}

struct HostilePeer {
    const char* m_Name;
    void (*m_OnRequest)(GamePeer&);
    const char* m_Result; // of the call
    const char* m_End;    // of the connection; none: it stays
};
class HostilePeers : public RemoteCall, public testing::WithParamInterface<HostilePeer> {};

// m_End tells two kinds of peers apart: with a text the connection must close for that reason,
// with an empty one it must stay while the call times out.
TEST_P(HostilePeers, EndWithTheirReason)
{
    const bool isCut = *GetParam().m_End;
    auto cfg = std::make_shared<NetworkCfgInfoDc>();
    // The shorter wait of 500 gives up the silent peer long before the call's own limit of 60000.
    // For peers that keep the connection, the call's limit of 100 comes first.
    if (isCut)
        cfg->max_wait_tick4_recv = 500;
    m_Center->SetCfgInfo(cfg);
    GameServer server(NetworkProtocol::TCP);
    server.OnPayload = [](GamePeer& peer, const NetToken&, NetBuffer&) { GetParam().m_OnRequest(peer); };
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    // Connects ahead of Ask, so that a limit of 100 is not spent on the connect.
    m_Caller->Connect();
    ASSERT_TRUE(Until([&] { return m_Caller->IsConnected(); }));
    EXPECT_EQ(Ask(isCut ? 60000 : 100), GetParam().m_Result);
    EXPECT_THAT(m_End, testing::EndsWith(GetParam().m_End));
    // EndsWith accepts any text when m_End is empty, so this line is what proves that the
    // connection stayed.
    EXPECT_EQ(m_Caller->IsConnected(), !isCut);
}

// The first four end the connection: silence, a close, and two impossible frame lengths, sent raw
// with an explicit size because a literal may hold zero bytes. The last four arrive with wrong
// content, which costs the answer but not the connection.
INSTANTIATE_TEST_SUITE_P(
    , HostilePeers,
    testing::Values(
        HostilePeer{"Silent", [](GamePeer&) {}, "ConnectClosed", ".ERR_RecvTimeout"},
        HostilePeer{"Closes", [](GamePeer& peer) { peer.Close(); }, "ConnectClosed", "ERR_PeerDisconnect"},
        HostilePeer{"FrameOf2GiB", [](GamePeer& peer) { peer.SendRaw("\xFF\xFF\xFF\x7F", 4); }, "ConnectClosed",
                    "ERR_PacketParserError"},
        HostilePeer{"FrameOfMinus2GiB", [](GamePeer& peer) { peer.SendRaw("\0\0\0\x80", 4); }, "ConnectClosed",
                    "ERR_PacketParserError"},
        HostilePeer{"CutShort", [](GamePeer& peer) { Answer(peer, std::make_shared<CEventReplyZoneInfo>(), 3); },
                    "CallTimeout", ""},
        HostilePeer{"UnknownMessage", [](GamePeer& peer) { Answer(peer, std::make_shared<CEventRequestZoneInfo>()); },
                    "CallTimeout", ""},
        HostilePeer{"LiesAboutALength",
                    [](GamePeer& peer) { Answer(peer, std::make_shared<Liar>("FF FF FF 7F 10 00")); }, "CallTimeout",
                    ""},
        HostilePeer{"LiesAboutACount",
                    [](GamePeer& peer) {
                        Answer(peer, std::make_shared<Liar>("0B 00 00 00 10 00 05 00 00 00 FF FF FF 7F 05"));
                    },
                    "CallTimeout", ""}),
    [](const auto& peer) { return std::string(peer.param.m_Name); });

// Started and stopped again, the server leaves an address on which nothing listens, so the connect
// is refused at once in place of timing out.
TEST_F(RemoteCall, NobodyListens)
{
    MessageServer server(NetworkProtocol::TCP);
    server.Start();
    server.Stop();
    m_Caller->SetLinkConn(server.Address());
    EXPECT_EQ(Ask(), "ConnectFailed");
    EXPECT_THAT(m_End, testing::EndsWith("ConnectionRefused"));
}

// The connection breaks on the network thread while the main thread still pushes. That push must
// not open a new one before the owner has seen the end of the old.
TEST_F(RemoteCall, NobodyConnectsAgainBeforeItsOwnerHasHeardOfTheEnd)
{
    // The using declaration makes Install accessible, yet &Open::Install is still a pointer to a
    // member of NetCaller, so it can be called on m_Caller, which is no Open.
    struct Open : NetCaller {
        using NetCaller::Install;
    };
    auto conn = std::make_shared<FakeConnection>(m_Center->Context());
    (*m_Caller.*&Open::Install)(conn);
    m_Caller->Connect();
    ASSERT_TRUE(Until([&] { return m_Caller->IsConnected(); }));
    m_Center->NTSync().Post([&] { conn->Down("cable"); });
    m_Caller->Push(std::make_shared<CEventPushAlive_>());
    std::promise<void> sent;
    // Posted after the Down: when the promise is kept, the network thread has dealt with that, and
    // no frame has run on this side.
    m_Center->NTSync().Post([&] { sent.set_value(); });
    sent.get_future().wait();
    m_Center->Update(tick_t(true));
    EXPECT_EQ(m_End, "cable");
    EXPECT_TRUE(m_Caller->IsDisconnected());
}

// The pushes and the deletion are made while the network thread is blocked, so nothing has left
// when the caller goes. All three must reach the server nevertheless.
TEST_F(RemoteCall, AFarewellLeavesBeforeItsCallerIsGone)
{
    std::atomic<int> heard = 0;
    MessageServer server(NetworkProtocol::TCP);
    server.Answer<Numbered>([&](const Numbered&) {
        ++heard;
        return nullptr;
    });
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    ASSERT_EQ(Ask(), "Normal");
    std::promise<void> gone;
    m_Center->NTSync().Post([&] { gone.get_future().wait(); }); // it has much to do
    for (int i = 0; i < 3; ++i)
        m_Caller->Push(std::make_shared<Numbered>());
    m_Center->CallCenter().DelCaller(m_Caller->Key(), "the player leaves");
    gone.set_value();
    EXPECT_TRUE(Until([&] { return heard == 3; }));
}

// Pushes on while the server restarts 50 times, then compares what was pushed, what the server
// heard and what it sent back. Equal lists rule out loss, repetition and disorder at once.
TEST_F(RemoteCall, NothingIsLostTwiceOrOutOfOrderWhileTheServerComesAndGoes)
{
    constexpr int kRestarts = 50;
    // The server's handler fills heard without a lock, so it is read only after the last Stop.
    std::vector<int32_t> sent, heard, returned; // heard: by the server
    m_IsStubborn = true;
    MessageServer server(NetworkProtocol::TCP);
    server.m_IsFaithful = true;
    server.Answer<Numbered>([&](const Numbered& msg) {
        heard.push_back(msg.number);
        auto back = std::make_shared<Numbered>();
        back->number = msg.number;
        return back;
    });
    m_Caller->RegisterPushHandler(typeid(Numbered), [&](const std::shared_ptr<CPushEvent>& msg) {
        returned.push_back(static_cast<Numbered&>(*msg).number);
    });
    auto push = [&] {
        // Keeps 200 pushes without their return: with 10 returned, it goes on until 210 are sent.
        // Each Stop so cuts into traffic under way.
        while (sent.size() < returned.size() + 200) {
            auto msg = std::make_shared<Numbered>();
            sent.push_back(msg->number = static_cast<int32_t>(sent.size()));
            m_Caller->Push(msg);
        }
    };
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    for (int restart = 0; restart < kRestarts; ++restart) {
        const size_t before = returned.size();
        // Each round waits for at least 10 more returns, so no restart comes before the connection
        // has worked again.
        ASSERT_TRUE(Until([&] {
            push();
            return returned.size() >= before + 10;
        }));
        server.Stop();
        server.Start();
    }
    ASSERT_TRUE(Until([&] {
        m_Caller->Alive(); // tells the server what we have; it answers with what it has
        return returned.size() >= sent.size();
    })) << returned.size()
        << " of " << sent.size();
    server.Stop();
    EXPECT_EQ(heard, sent);
    EXPECT_EQ(returned, sent);
}

// Also over a connection that keeps its frames, the server itself may lose, repeat and swap them.
TEST_F(RemoteCall, EveryPushReturnsOnceAndInOrderFromAServerThatMixesItsFrames)
{
    MessageServer server(NetworkProtocol::TCP);
    // Not the first one: a peer that has acknowledged nothing is sent nothing again.
    server.m_Answers = {.m_Lost = 0.1, .m_Repeated = 0.2, .m_Overtaken = 0.2};
    server.Answer<Numbered>([](const Numbered& msg) { return std::make_shared<Numbered>(msg); });
    std::vector<int32_t> sent, returned;
    m_Caller->RegisterPushHandler(typeid(Numbered), [&](const std::shared_ptr<CPushEvent>& msg) {
        returned.push_back(static_cast<Numbered&>(*msg).number);
    });
    server.Start();
    m_Caller->SetLinkConn(server.Address());
    for (int32_t i = 0; i < 30; ++i) {
        auto msg = std::make_shared<Numbered>();
        sent.push_back(msg->number = i);
        m_Caller->Push(msg);
    }
    EXPECT_TRUE(Until([&] {
        // Asks only after more than 20 ticks without a send; until then the ordinary traffic may
        // bring the rest.
        if (m_Caller->LastSendElapsedTick() > 20)
            m_Caller->Alive(); // tells the server what is missing
        return returned.size() >= sent.size();
    }));
    EXPECT_EQ(returned, sent);
}

} // namespace
