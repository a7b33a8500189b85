/*
 * Tests the call list alone on a virtual clock, so time passes only when After advances it. Begin,
 * Reply and After wrap the main steps with defaults: a timeout of 1000 ms, no reset so far, and
 * 500 ms as the limit for a long synchronous call. Each After makes a single TakeLate, so two late
 * calls take two of them.
 */
#include "src/net/message/net_calls.h"

#include "engine/core/clock.h"
#include "src/net/message/built_in_messages.h"

#include <gmock/gmock.h>

using namespace BaseUtil;
using Late = NetCalls::Late;

namespace {

class NetCallsTest : public testing::Test {
protected:
    NetCallsTest() { tessel::Clock::UseVirtual(0); }
    ~NetCallsTest() override { tessel::Clock::UseReal(); }

    NetCalls::Call Begin(bool sync = false, uint32_t timeout = 1000)
    {
        return m_Calls.Begin(std::make_shared<CEventRequestZoneInfo>(), 7, sync, timeout);
    }
    NetCalls::Call Reply(uint32_t serial, uint32_t resets = 0)
    {
        return m_Calls.TakeReply(serial, resets, std::make_shared<CEventReplyZoneInfo>());
    }
    std::pair<Late, NetCalls::Call> After(int milliseconds)
    {
        // The clock counts nanoseconds: 499 ms are 499,000,000.
        tessel::Clock::Advance(milliseconds * 1'000'000ll);
        // Compares addresses, so just the call in m_Replied counts as answered, and none while
        // that is null.
        return m_Calls.TakeLate(tick_t(true), 500, [this](const NetCallInfo& call) { return &call == m_Replied; });
    }
    static auto Is(Late late, const NetCalls::Call& call) { return testing::Pair(late, call); }

    NetCalls m_Calls;
    const NetCallInfo* m_Replied = nullptr; // its reply waits to be taken
    const decltype(testing::Pair(Late::Nothing, nullptr)) m_Nothing = testing::Pair(Late::Nothing, nullptr);
};

TEST_F(NetCallsTest, AReplyEndsItsCallOnce)
{
    const auto first = Begin(), second = Begin();
    EXPECT_EQ(Reply(2), second);
    EXPECT_TRUE(second->IsNormal() && second->RepMsg);
    EXPECT_EQ(Reply(2), nullptr) << "it came twice";
    EXPECT_EQ(Reply(3), nullptr) << "nobody asked";
    EXPECT_THAT(m_Calls.UnderWay(), testing::ElementsAre(first));
}

TEST_F(NetCallsTest, SerialsBeginAnewWhenNoOldReplyCanCome)
{
    const auto first = Begin();
    EXPECT_THAT(m_Calls.Reset(CallResultType::CallReset, true), testing::ElementsAre(first));
    EXPECT_EQ(first->CallRes, CallResultType::CallReset);
    EXPECT_EQ(Begin()->Pack->serial, 2u);
    // m_Resets is 1 by now, so 0 does not fit, and the call stays in the list for the next line.
    EXPECT_EQ(Reply(2, 0), nullptr) << "it had arrived before the reset";
    EXPECT_TRUE(Reply(2, m_Calls.Resets()));
    m_Calls.ConnectionEnded();
    EXPECT_EQ(Begin()->Pack->serial, 1u);
    m_Calls.Reset(CallResultType::ConnectClosed, false);
    EXPECT_EQ(Begin()->Pack->serial, 1u);
}

TEST_F(NetCallsTest, OnlyASynchronousCallAsksForADecision)
{
    const auto quiet = Begin(), patient = Begin(true, 2000);
    EXPECT_THAT(After(499), m_Nothing);
    EXPECT_THAT(After(1), Is(Late::TakesLong, patient));
    EXPECT_THAT(After(0), m_Nothing);
    // Both calls are 1000 ms old after the next step: quiet is over its time but has a reply,
    // patient has already been reported as long.
    m_Replied = quiet.get();
    EXPECT_THAT(After(500), m_Nothing);
    m_Replied = nullptr;
    EXPECT_THAT(After(0), Is(Late::Ended, quiet));
    EXPECT_EQ(quiet->CallRes, CallResultType::CallTimeout);

    EXPECT_THAT(After(1000), Is(Late::NeedsDecision, patient));
    // A timeout of 0 is over at once, yet the undecided call holds it back.
    const auto other = Begin(false, 0);
    EXPECT_THAT(After(0), m_Nothing);
    m_Calls.ResetTimeout();
    EXPECT_THAT(After(0), Is(Late::Ended, other));
    EXPECT_THAT(After(500), Is(Late::TakesLong, patient)) << "its time begins again";
}

TEST_F(NetCallsTest, ACallThatEndsNeedsNoDecisionAnyMore)
{
    const auto late = Begin(true), other = Begin(false, 2000);
    EXPECT_THAT(After(1000), Is(Late::NeedsDecision, late));
    // The undecided call was still in the list, so its reply finds it, and End clears the
    // decision.
    EXPECT_EQ(Reply(1), late); // better late than never
    EXPECT_FALSE(m_Calls.NeedsDecision());
    EXPECT_THAT(After(1000), Is(Late::Ended, other));
}

} // namespace
