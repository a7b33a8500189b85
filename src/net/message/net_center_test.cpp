/*
 * Tests how callers are added, replaced, stepped and removed under their keys, when setting an
 * address counts as a change, and how the network thread starts and stops. Callers are reached
 * through m_Center, which comes from the fixture's base, and OtherCaller serves where a second
 * type or a count of steps is needed.
 */
#include "src/net/message/net_center.h"

#include "src/net/message/caller_test_base.h"

using namespace BaseUtil;

namespace {

// Replaces the whole Update, so being stepped does no more than count and run the hook.
struct OtherCaller : NetCaller {
    using NetCaller::NetCaller;
    void Update(const tick_t&) override
    {
        ++m_Updates;
        if (m_OnUpdate)
            m_OnUpdate();
    }
    int m_Updates = 0;
    std::function<void()> m_OnUpdate;
};

class NetCenterTest : public CallerTest {
protected:
    NetCallCenter& m_Callers = m_Center->CallCenter();
};

TEST_F(NetCenterTest, AKeyHasOneCaller)
{
    auto first = m_Callers.AddCaller<NetCaller>("a");
    EXPECT_EQ(m_Callers.AddCaller<NetCaller>("a"), first);
    EXPECT_EQ(m_Callers.GetCaller("a"), first);
    auto second = m_Callers.AddCaller<OtherCaller>("a"); // another kind takes the place
    EXPECT_TRUE(first->IsDisposed());
    EXPECT_EQ(m_Callers.AddCaller<NetCaller>("a"), second) << "it is a NetCaller too";
    Frame();
    EXPECT_TRUE(m_Callers.DelCaller("a", ""));
    EXPECT_FALSE(m_Callers.DelCaller("a", ""));
    EXPECT_EQ(m_Callers.GetCaller("a"), nullptr);
    auto third = m_Callers.AddCaller<OtherCaller>("a");
    Frame();
    EXPECT_EQ(m_Callers.GetCaller("a"), third);
    // The first Frame steps second, which is then deleted; the second Frame steps third, so each
    // counts 1.
    EXPECT_EQ(second->m_Updates, 1);
    EXPECT_EQ(third->m_Updates, 1);
}

TEST_F(NetCenterTest, ACallerAddedAtTheEndOfAnotherMakesRoomToo)
{
    auto first = m_Callers.AddCaller<NetCaller>("a");
    first->SetLinkConn({"127.0.0.1", 1});
    std::shared_ptr<NetCaller> between;
    first->ConnectFailedCallback.Add(
        [&](NetCaller::Ref, const std::string&) { between = m_Callers.AddCaller<NetCaller>("a"); });
    first->Connect();
    // By the time this returns, the callback has put a NetCaller under "a", which must go as well
    // before last can hold the key.
    auto last = m_Callers.AddCaller<OtherCaller>("a");
    ASSERT_TRUE(between);
    EXPECT_TRUE(between->IsDisposed());
    EXPECT_EQ(m_Callers.GetCaller("a"), last);
}

TEST_F(NetCenterTest, CallersComeAndGoWhileTheyAreStepped)
{
    auto bad = m_Callers.AddCaller<OtherCaller>("bad");
    auto busy = m_Callers.AddCaller<OtherCaller>("busy");
    auto last = m_Callers.AddCaller<OtherCaller>("last");
    bad->m_OnUpdate = [] { throw std::runtime_error("script"); };
    // The local pointer keeps this caller alive while it deletes itself in its own hook.
    busy->m_OnUpdate = [&] {
        m_Callers.AddCaller<OtherCaller>("new");
        m_Callers.ResetCallers("all");
        m_Callers.DelCaller("busy", "");
    };
    Frame();
    Frame();
    // bad throws in both frames and still does not stop the others; busy is gone after the first.
    EXPECT_EQ(bad->m_Updates, 2);
    EXPECT_EQ(busy->m_Updates, 1);
    EXPECT_EQ(last->m_Updates, 2);
    // Added during the first frame, it is stepped from the second on.
    EXPECT_EQ(std::static_pointer_cast<OtherCaller>(m_Callers.GetCaller("new"))->m_Updates, 1);
}

TEST_F(NetCenterTest, ALinkStaysWhileItsAddressDoes)
{
    auto caller = m_Callers.AddCaller<NetCaller>("a");
    auto pipe = m_Callers.AddCaller<NetCaller>("b");
    const NetToken token(NetTokenType::TOKEN_GAME, "gam", 1);
    EXPECT_FALSE(pipe->SetPipe2Conn(token, "a")) << "no link to ride on";
    EXPECT_TRUE(caller->SetLinkConn({"127.0.0.1", 1}));
    EXPECT_FALSE(caller->SetLinkConn({"127.0.0.1", 1}));
    const auto client = [] { return std::make_shared<NetToken>(NetTokenType::TOKEN_CLIENT, 0, 42); };
    const auto counting = client();
    EXPECT_TRUE(caller->SetLink2Conn({"127.0.0.1", 1}, counting));
    counting->SetSerial(3); // the router has confirmed it three times
    // A token that differs in its serial alone still means the same address, so nothing changes.
    EXPECT_FALSE(caller->SetLink2Conn({"127.0.0.1", 1}, client()));
    EXPECT_FALSE(caller->SetLink2Conn({"127.0.0.1", 1}, counting));
    EXPECT_TRUE(pipe->SetPipe2Conn(token, "a"));
    EXPECT_FALSE(pipe->SetPipe2Conn(token, "a"));
    // Host and port come from the link of "a", the token from the pipe: "gam" and 1 become
    // gam0001.
    EXPECT_EQ(pipe->GetConnInfo(), "host 127.0.0.1, port 1, protocol TCP, type TOKEN_GAME, desc gam0001");
    EXPECT_FALSE(caller->SetPipe2Conn(token, "b")) << "a pipe carries no pipes";
    EXPECT_TRUE(caller->SetLinkConn({"127.0.0.1", 2}));
    EXPECT_TRUE(pipe->SetPipe2Conn(token, "a")) << "the old link is gone";
}

TEST_F(NetCenterTest, StartsAndStopsItsThread)
{
    m_Center->Init();
    EXPECT_TRUE(m_Center->NTSync().IsExist());
    auto caller = m_Callers.AddCaller<NetCaller>("a");
    // Must end both the thread and the callers; the second Dispose below must do no harm.
    m_Center->Dispose();
    EXPECT_FALSE(m_Center->NTSync().IsExist());
    EXPECT_TRUE(caller->IsDisposed());
    m_Center->Dispose();
}

} // namespace
