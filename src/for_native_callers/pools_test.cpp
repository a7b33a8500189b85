/*
 * Checks three pools by lending more than they keep, giving objects back twice or too late, and
 * shrinking them while objects are out. Identity is the main evidence: a returned object has to be
 * the very one handed out next. The pools outlive a single test, so the tests put sizes back or
 * destroy the singletons at their end.
 */
#include "src/for_native_callers/byte_array_pool.h"
#include "src/for_native_callers/pool_object.h"
#include "src/for_native_callers/resuable_object_pool.h"

#include <gtest/gtest.h>

namespace {

TEST(ByteArrayPool, KeepsAFewAndLendsTheRest)
{
    std::vector<ByteArrayPool::Item> out;
    for (int i = 0; i < 11; ++i)
        out.push_back(ByteArrayPool::GetByteArray());
    EXPECT_EQ(out[10]->m_Buffer.size(), 204800u);
    ByteArrayPool::SetByteSize(100);
    ByteArrayPool::Release(out[10]); // not the pool's own
    ByteArrayPool::Release(out[3]);
    // The second return must not make the item free twice: of the next two requests the first gets
    // this item and the second a new one of 100 bytes.
    ByteArrayPool::Release(out[3]);
    EXPECT_EQ(ByteArrayPool::GetByteArray(), out[3]); // with its old size
    EXPECT_EQ(ByteArrayPool::GetByteArray()->m_Buffer.size(), 100u);
    ByteArrayPool::Release();
    ByteArrayPool::Release(out[5]); // forgotten meanwhile
    // After everything was forgotten a new item is made, and its number is higher than those of
    // all before it.
    EXPECT_GT(ByteArrayPool::GetByteArray()->m_Guid, out[10]->m_Guid);
    ByteArrayPool::Release();
    ByteArrayPool::SetByteSize(204800);
}

class Shot : public BaseUtil::APoolObject<Shot> {
public:
    void ResetSelf() override { ++s_Reset; }
    void Dispose() override
    {
        APoolObject::Dispose();
        ++s_Disposed;
    }
    // Counted over the class and not reset between steps, so the expected numbers below add up.
    inline static int s_Reset = 0, s_Disposed = 0;

private:
    friend class BaseUtil::NonPublicCtor<Shot>;
    Shot() = default;
};

class PoolObject : public testing::Test {
protected:
    PoolObject() { BaseUtil::SingletonManager::OnApplicationStart(); } // there are no pools after an application's end
};

TEST_F(PoolObject, ShrinkingWhileObjectsAreOut)
{
    auto* pool = BaseUtil::ObjectPool<Shot>::Instance();
    std::vector<std::unique_ptr<Shot>> out;
    for (int i = 0; i < 3; ++i)
        out.push_back(Shot::Alloc());
    // Capacity doubles from 1 when the pool runs out: 1, 2, 4.
    EXPECT_EQ(pool->Capacity(), 4u);
    Shot::Resize(8);
    Shot::Resize(2);
    // Shrinking from 8 to 2 drops places 2 to 7. Place 2 is empty, as its object is out, so five
    // are disposed, and the count of those out falls from 3 to 2.
    EXPECT_EQ(Shot::s_Disposed, 5);
    for (auto& shot : out)
        Shot::Dealloc(std::move(shot));
    EXPECT_EQ(Shot::s_Reset, 2); // the third has no place any more
    Shot* kept = Shot::Alloc().release();
    Shot::Dealloc(std::unique_ptr<Shot>(kept));
    EXPECT_EQ(Shot::Alloc().release(), kept);
    // release() made the test the owner, and the pool's place for it is empty.
    delete kept;
    pool->DestroySingleton();
    // One object was still in the pool, in the second place: 5 + 1.
    EXPECT_EQ(Shot::s_Disposed, 6);
    Shot::Dealloc(nullptr);
}

class Squad : public BaseUtil::APoolObject<Squad> {
public:
    void ResetSelf() override
    {
        // Calls back into the pool while it is still taking this object, on the same thread, so
        // the pool's lock has to be recursive. The innermost object gets its place first.
        if (m_Next)
            Dealloc(std::move(m_Next));
    }
    std::unique_ptr<Squad> m_Next;

private:
    friend class BaseUtil::NonPublicCtor<Squad>;
    Squad() = default;
};

TEST_F(PoolObject, OneThatComesBackMayBringOthers)
{
    auto* pool = BaseUtil::ObjectPool<Squad>::Instance();
    for (uint32_t capacity : {4, 1}) { // the second time there is no place for all
        auto first = Squad::Alloc();
        first->m_Next = Squad::Alloc();
        first->m_Next->m_Next = Squad::Alloc();
        // Growing first ensures a real shrink follows; at an unchanged capacity ResizePool only
        // logs a warning. With capacity 1 the innermost squad takes the one place and the two that
        // held it overflow.
        Squad::Resize(capacity + 4);
        Squad::Resize(capacity);
        Squad::Dealloc(std::move(first));
        EXPECT_EQ(pool->Capacity(), capacity);
        EXPECT_NE(Squad::Alloc(), nullptr);
    }
    pool->DestroySingleton();
}

struct Card : IRecyclable {
    void Reset() override { m_Value = 0; }
    int m_Value = 1;
};

struct GoldCard : Card {};

TEST(ResuableObjectPool, KeepsObjectsUnderTheClassTheyReallyAre)
{
    std::unique_ptr<Card> card = RecyclableObject::Create<GoldCard>();
    Card* gold = card.get();
    RecyclableObject::Recycle(std::move(card));
    // Recycled through a Card pointer, yet filed as GoldCard, so a request for Card must not get
    // it.
    EXPECT_NE(RecyclableObject::Create<Card>().get(), gold);
    RecyclableObject::Register<GoldCard>(5);
    EXPECT_EQ(RecyclableObject::Create(6), nullptr);
    auto again = RecyclableObject::Create(5);
    EXPECT_EQ(again.get(), gold);
    // A newly made card would hold 1; 0 shows that Reset ran on the recycled one.
    EXPECT_EQ(gold->m_Value, 0);
    ResuableObjectPool<IRecyclable>::Instance()->DestroySingleton();
}

} // namespace
