/*
 * Checks both event buses through traces and call counts: who is called, in which order, and how
 * often. Listeners are added twice to show that they count once, and some remove themselves or
 * others in the middle of a dispatch, which must neither break the round nor reach the removed
 * one.
 */
#include "src/for_native_callers/game_event_dispatcher.h"
#include "src/for_native_callers/notice_helper.h"
#include "src/net/message/caller_test_base.h"

using namespace BaseUtil;

namespace {

TEST(GameEventDispatcher, CallsObjectsFirstAndNobodyTwice)
{
    // Static, because a member of a local class cannot use the automatic variables of the function
    // around it.
    static std::string s_Trace;
    struct Listener : IGameEventHandler {
        void OnGameEvent(GameEventType, const tessel::List& args) override { s_Trace += args[0].To<std::string>(); }
    } listener;
    GameEventDispatcher bus;
    const Event_Delegate_Handler callback([](const tessel::List&) { s_Trace += "callback"; });
    for (int i = 0; i < 2; ++i) {
        // The callback is added before the object, so the trace shows that the kind of listener
        // decides the order, not the time of adding.
        bus.AddListener(GameEventType::QuestUpdate, callback);
        bus.AddListener(GameEventType::QuestUpdate, &listener);
    }
    bus.Dispatch(GameEventType::QuestUpdate, {"object "});
    // A kind without listeners is dispatched without effect.
    bus.Dispatch(GameEventType::Test, {"nobody"});
    EXPECT_EQ(s_Trace, "object callback");
    bus.RemoveListener(GameEventType::QuestUpdate, callback);
    bus.RemoveListener(GameEventType::QuestUpdate, &listener);
    bus.Dispatch(GameEventType::QuestUpdate, {"nobody"});
    EXPECT_EQ(s_Trace, "object callback");
}

TEST(GameEventDispatcher, AListenerThatAnotherOneRemovesIsNotCalled)
{
    struct Rival : IGameEventHandler {
        void OnGameEvent(GameEventType type, const tessel::List&) override
        {
            ++m_Calls;
            m_Bus->RemoveListener(type, m_Other); // which may be deleted now
        }
        GameEventDispatcher* m_Bus;
        Rival* m_Other;
        int m_Calls = 0;
    } a, b;
    GameEventDispatcher bus;
    a.m_Bus = b.m_Bus = &bus;
    // Each removes the other, so whichever is called first silences its rival.
    a.m_Other = &b, b.m_Other = &a;
    bus.AddListener(GameEventType::Test, &a);
    bus.AddListener(GameEventType::Test, &b);
    bus.Dispatch(GameEventType::Test, {});
    // The first call removes the second listener before its turn, which makes 1 + 0; a bus that
    // walked a plain copy of its list would give 2.
    EXPECT_EQ(a.m_Calls + b.m_Calls, 1);
}

class NoticeHelperTest : public CallerTest {};

struct NoticeListener : INoticeHandler {
    // Keeps a reference, so the string must outlive the listener.
    explicit NoticeListener(std::string& trace) : m_Trace(trace) {}
    void OnNotice(NoticeType, const tessel::List& args) override
    {
        m_Trace += "handler" + args[0].To<std::string>() + " ";
    }
    std::string& m_Trace;
};

TEST_F(NoticeHelperTest, NoticesReachFunctionsThenHandlersOnce)
{
    std::string trace;
    NoticeListener listener(trace);
    auto& bus = *NoticeHelper::Instance();
    // The function captures itself by reference, in order to name itself when it asks to be
    // removed during its own call.
    const NoticeFunction function = [&](const tessel::List& args) {
        trace += "function" + args[0].To<std::string>() + " ";
        bus.RemoveListener(NoticeType::GameLogin, function);
    };
    for (int i = 0; i < 2; ++i) {
        bus.AddListener(NoticeType::GameLogin, &listener);
        bus.AddListener(NoticeType::GameLogin, function);
    }
    // Both listen to GameLogin only, so this leaves no trace.
    bus.OnNotice(NoticeType::GameLogout, {"x"});
    bus.OnNotice(NoticeType::GameLogin, {"1"});
    bus.OnNotice(NoticeType::GameLogin, {"2"});
    // The function is gone after its first notice, while the handler hears both.
    EXPECT_EQ(trace, "function1 handler1 handler2 ");

    // Registered after the function that removes it, so its turn would come later in the same
    // round.
    const NoticeFunction second = [&](const tessel::List&) { trace += "too late"; };
    bus.AddListener(NoticeType::GameLogout, [&](const tessel::List&) { // it may take others along
        bus.RemoveListener(NoticeType::GameLogout, second);
    });
    bus.AddListener(NoticeType::GameLogout, second);
    bus.OnNotice(NoticeType::GameLogout, {});
    EXPECT_EQ(trace, "function1 handler1 handler2 ");
    // The bus still knows the handler, which lives on this test's stack, so it has to go first.
    bus.DestroySingleton();
}

} // namespace
