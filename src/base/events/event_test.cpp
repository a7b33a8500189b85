/*
 * Exercises the shared event bus with handlers that each append a mark to a trace, so one string
 * shows who ran and in what order. Two of the handlers change the subscriptions while an event is
 * being fired.
 */
#include "src/base/events/event_manager.h"

#include <gtest/gtest.h>

namespace {

struct Numbered : BaseEventArgs {
    int32_t Id() const override { return 7; }
};

class EventManagerTest : public testing::Test {
public:
    // The bus outlives the test, and its handlers are bound to this object, so they have to go
    // with it.
    ~EventManagerTest() override { m_Bus.Shutdown(); }
    void A(const tessel::Value&, const BaseEventArgs&) { m_Trace += "a"; }
    void B(const tessel::Value&, const BaseEventArgs&) { m_Trace += "b"; }
    void LeavesAtOnce(const tessel::Value&, const BaseEventArgs&)
    {
        m_Trace += "-";
        m_Bus.Unsubscribe(7, {this, &EventManagerTest::LeavesAtOnce});
    }
    void BringsB(const tessel::Value&, const BaseEventArgs&)
    {
        m_Trace += "+";
        // Count is 2 in the first round, as one handler has just left, so B joins; in the second
        // it is 3 and nothing is added.
        if (m_Bus.Count(7) < 3)
            m_Bus.Subscribe(7, {this, &EventManagerTest::B});
    }
    std::string Fire()
    {
        m_Trace.clear();
        Numbered event;
        m_Bus.FireNow(nullptr, &event);
        return m_Trace;
    }
    EventManager& m_Bus = *EventManager::Instance();
    std::string m_Trace;
};

TEST_F(EventManagerTest, AHandlerSubscribedTwiceRunsTwice)
{
    const EventManager::Handler a(this, &EventManagerTest::A), b(this, &EventManagerTest::B);
    EXPECT_EQ(Fire(), "");
    for (auto& handler : {a, b, a})
        m_Bus.Subscribe(7, handler);
    EXPECT_EQ(Fire(), "aba");
    // Equality goes by object and method. The first "a" of "aba" is removed, not the last.
    m_Bus.Unsubscribe(7, {this, &EventManagerTest::A}); // made anew, and still the same
    EXPECT_EQ(Fire(), "ba");
    EXPECT_TRUE(m_Bus.Check(7, a));
    EXPECT_FALSE(m_Bus.Check(8, a));
    try {
        m_Bus.Unsubscribe(8, a);
        FAIL();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(), "Event '8' not exists specified handler.");
    }
    EXPECT_THROW(m_Bus.Subscribe(7, nullptr), std::invalid_argument);
    EXPECT_THROW(m_Bus.FireNow(nullptr, nullptr), std::invalid_argument);
    // The remaining b and a; the refused calls above have added and removed nothing.
    EXPECT_EQ(m_Bus.EventHandlerCount(), 2);
}

TEST_F(EventManagerTest, OneThatLeavesOrComesMeanwhileChangesNothingForTheOthers)
{
    m_Bus.Subscribe(7, {this, &EventManagerTest::LeavesAtOnce});
    m_Bus.Subscribe(7, {this, &EventManagerTest::A});
    m_Bus.Subscribe(7, {this, &EventManagerTest::BringsB});
    // The handler behind the leaving one is not skipped, and B, subscribed during this round,
    // first runs in the next.
    EXPECT_EQ(Fire(), "-a+");
    EXPECT_EQ(Fire(), "a+b");
}

} // namespace
