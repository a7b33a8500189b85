/*
 * Checks how a question to a server ends: with a reply, or with a result and a reason. Tests start
 * a MessageServer, ask it under the name "zones", and then turn the network pass and the frame by
 * hand, because both threads belong to the test. One body runs over a table of servers that behave
 * differently; two further tests cover a question that is replaced and one that is dropped.
 */
#include "src/net/message/ask_server.h"

#include "src/net/message/caller_test_base.h"
#include "tools/publisher/message_server.h"

using namespace BaseUtil;

namespace {

class AskServerTest : public CallerTest {
protected:
    // The name is the same each time, so a second call within a test replaces the question of the
    // first.
    auto Ask(const NetAddrInfo& address)
    {
        return AskServer<CEventReplyZoneInfo>("zones", address, std::make_shared<CEventRequestZoneInfo>(), 5000);
    }
    // Tests the condition first and then lets the network and the frame each take a turn. After
    // 5000 rounds it gives up, so a question that never ends fails the test instead of hanging it.
    bool Until(const std::function<bool()>& condition)
    {
        for (int passes = 0; passes < 5000; ++passes) {
            if (condition())
                return true;
            m_Center->NTSync().Pass(std::chrono::milliseconds(10));
            Frame();
        }
        return false;
    }
    bool IsOver(AServerAnswer& answer)
    {
        return Until([&] { return answer.IsOver(0); });
    }
    bool HasCaller() { return m_Center->CallCenter().GetCaller("zones") != nullptr; }

    MessageServer m_Server{NetworkProtocol::TCP};
};

struct Server {
    // Becomes the last part of the test's name, so only letters, digits and underscores will do.
    const char* m_Name;
    // Runs when the server is already started and before the question is asked.
    std::function<void(MessageServer&)> m_Prepare;
    CallResultType m_Result;
    // Only the beginning is compared, so an empty string fits whatever reason there is.
    const char* m_Reason;
};
class ServersThat : public AskServerTest, public testing::WithParamInterface<Server> {};

TEST_P(ServersThat, LeaveAReplyOrAReason)
{
    m_Server.m_Zones->zone_info = {{.id = 9}};
    m_Server.Start();
    GetParam().m_Prepare(m_Server);
    const auto answer = Ask(m_Server.Address());
    // Ask allows 5000 milliseconds, and ten steps of 500 on the virtual clock use them up. The
    // connection has to be up first, so that the time is spent waiting for the reply.
    if (GetParam().m_Result == CallResultType::CallTimeout) {
        ASSERT_TRUE(Until([&] { return m_Center->CallCenter().GetCaller("zones")->IsConnected(); }));
        for (int step = 0; step < 10; ++step) { // a standstill of ours would give it more time
            m_Center->NTSync().Pass();
            Frame();
            Wait(500);
        }
    }
    ASSERT_TRUE(IsOver(*answer));
    EXPECT_EQ(answer->m_Result, GetParam().m_Result) << answer->m_Reason;
    // Holds in both directions: the one zone must be there when the result is Normal, and must be
    // missing otherwise.
    EXPECT_EQ(answer->m_Reply && answer->m_Reply->zone_info.size() == 1, answer->m_Result == CallResultType::Normal);
    EXPECT_THAT(answer->m_Reason, testing::StartsWith(GetParam().m_Reason));
    EXPECT_FALSE(HasCaller()) << "its connection ends with the answer";
}

INSTANTIATE_TEST_SUITE_P(
    , ServersThat,
    testing::Values(Server{"Answer", [](MessageServer&) {}, CallResultType::Normal, ""},
                    Server{"AnswerSomethingElse",
                           [](MessageServer& server) {
                               server.Do([&] {
                                   // This reply cannot be cast to CEventReplyZoneInfo, so
                                   // ServerAnswer::Take returns false.
                                   server.Answer<CEventRequestZoneInfo>(
                                       [](const auto&) { return std::make_shared<CEventReplyGetVersionInfo2>(); });
                               });
                           },
                           CallResultType::InvalidMessage, "repMsg == null"},
                    Server{"HangUp",
                           [](MessageServer& server) {
                               server.Do([&] { server.OnPayload = [](GamePeer& peer, auto&&...) { peer.Close(); }; });
                           },
                           CallResultType::ConnectClosed, "ConnectClosed, ERR_PeerDisconnect"},
                    Server{"SayNothing", [](MessageServer& server) { server.Do([&] { server.OnPayload = nullptr; }); },
                           CallResultType::CallTimeout, "CallTimeout"},
                    Server{"AreNotThere", [](MessageServer& server) { server.Stop(); }, CallResultType::ConnectFailed,
                           "ConnectFailed, ConnectionRefused"}),
    [](const auto& server) { return std::string(server.param.m_Name); });

TEST_F(AskServerTest, TheNewestQuestionOfANameCounts)
{
    m_Server.Start();
    // Declarators are initialized from left to right, so the first is asked before the second. No
    // pass or frame comes between this and the next check: the second Ask itself has to end the
    // first.
    const auto first = Ask(m_Server.Address()), second = Ask(m_Server.Address());
    EXPECT_EQ(first->m_Result, CallResultType::CallReset);
    ASSERT_TRUE(IsOver(*second));
    EXPECT_EQ(second->m_Result, CallResultType::Normal) << second->m_Reason;
}

TEST_F(AskServerTest, AQuestionThatNobodyWaitsForIsGivenUp)
{
    m_Server.Start();
    auto answer = Ask(m_Server.Address());
    EXPECT_TRUE(HasCaller());
    // This was the test's only hold on the answer. The caller has to be gone at once, without
    // another frame.
    answer.reset();
    EXPECT_FALSE(HasCaller());
}

} // namespace
