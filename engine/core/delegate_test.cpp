/*
 * Checks when delegates count as equal, and what an Event does when its handlers change the list
 * or their objects die during its life. The handlers leave their marks in a trace string or a sum,
 * which shows who ran and in what order.
 */
#include "engine/core/delegate.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

struct Owner {
    void Hit(int n) { m_Sum += n; }
    void Miss(int) {}
    int m_Sum = 0;
};
struct Engine : Object {
    void Hit(int n) { s_Sum += n; }
    // Static, so that the sum can still be read after the object is destroyed.
    inline static int s_Sum = 0;
};
struct Heir : Owner {};
void Free(int) {}

TEST(Delegate, EqualsItsLikeMadeAnew)
{
    using D = Delegate<void(int)>;
    Owner a, b;
    EXPECT_TRUE(D(&a, &Owner::Hit) == D(&a, &Owner::Hit));
    EXPECT_FALSE(D(&a, &Owner::Hit) == D(&b, &Owner::Hit));
    EXPECT_FALSE(D(&a, &Owner::Hit) == D(&a, &Owner::Miss));
    Heir heir;
    // Hit belongs to Owner, so both delegates store an Owner pointer and the same method.
    EXPECT_TRUE(D(&heir, &Heir::Hit) == D(static_cast<Owner*>(&heir), &Owner::Hit));
    EXPECT_TRUE(D(Free) == D(Free));
    D closure([&a](int n) { a.Hit(n); });
    D copy = closure;
    EXPECT_TRUE(closure == copy);
    EXPECT_FALSE(closure == D([&a](int n) { a.Hit(n); }));
}

TEST(Event, RunsTheListOfItsBeginningWithoutTheRemoved)
{
    Event<int> event;
    std::string trace;
    Event<int>::Handler second([&](int) { trace += 'b'; });
    event.Add([&](int) {
        trace += 'a';
        event.Remove(second);
        event.Add([&](int) { trace += 'n'; });
    });
    event.Add(second);
    event.Add([&](int) { trace += 'c'; });
    event(1);
    // The removed 'b' is skipped though it stood in the list, and 'n' waits for a later call.
    EXPECT_EQ(trace, "ac");
    trace.clear();
    event = [&](int) { trace += 'x'; };
    event.AddFront([&](int) {
        trace += 'f';
        event.Clear();
    });
    event(1);
    // Clear marks the entry of 'x' as gone, so the running call passes over it.
    EXPECT_EQ(trace, "f");
    EXPECT_TRUE(event.Empty());
}

TEST(Event, SkipsHandlersOfDestroyedObjects)
{
    Event<int> event;
    auto* object = new Engine;
    event.Add({object, &Engine::Hit});
    event(2);
    DestroyNow(object);
    // Skipped from DestroyNow on, before the graveyard is emptied as well as after: the sum stays
    // at 2.
    event(2);
    Graveyard::EndOfFrame();
    event(2);
    EXPECT_EQ(Engine::s_Sum, 2);
}

TEST(Event, RemovesTheLatestEqualHandler)
{
    Event<int> event;
    Owner owner;
    for (int i = 0; i < 3; ++i)
        event.Add({&owner, &Owner::Hit});
    EXPECT_TRUE(event.Remove({&owner, &Owner::Hit}));
    event(1);
    EXPECT_EQ(owner.m_Sum, 2);
    EXPECT_FALSE(event.Remove({&owner, &Owner::Miss}));
}

} // namespace
} // namespace tessel
