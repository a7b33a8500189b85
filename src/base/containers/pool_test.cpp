/*
 * Checks that pools hand back the very objects and memory given to them, last in, first out, and
 * make new ones only when empty.
 */
#include "src/base/containers/object_pool.h"

#include <gtest/gtest.h>

namespace {

struct Reused : IPool {
    void Revive() override { m_Life += "revived "; }
    void Dispose() override { m_Life += "disposed "; }
    std::string m_Life;
};

TEST(ObjectPool, GivesTheLastOneBackRevived)
{
    auto a = ObjectPool<Reused>::Pop(), b = ObjectPool<Reused>::Pop();
    EXPECT_EQ(a->m_Life, "");
    ObjectPool<Reused>::Push(a);
    ObjectPool<Reused>::Push(b);
    // Dispose runs before the search for duplicates, hence "disposed" twice in the life of `a`.
    ObjectPool<Reused>::Push(a); // again: stays there once
    EXPECT_EQ(ObjectPool<Reused>::Pop(), b);
    EXPECT_EQ(ObjectPool<Reused>::Pop(), a);
    EXPECT_EQ(a->m_Life, "disposed disposed revived ");
    EXPECT_NE(ObjectPool<Reused>::Pop(), a);
}

TEST(ListPool, ListsComeEmptyWithTheRoomTheyHad)
{
    std::vector<int> list = ListPool<int>::Pop(100);
    EXPECT_EQ(list.capacity(), 100u);
    list.push_back(1);
    const int* room = list.data();
    ListPool<int>::Push(std::move(list));
    // The requested 5000 is ignored for a pooled list; the unchanged address proves that the old
    // memory came back.
    list = ListPool<int>::Pop(5000);
    EXPECT_TRUE(list.empty());
    EXPECT_EQ(list.data(), room);
}

} // namespace
