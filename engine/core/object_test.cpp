/*
 * Follows objects through both stages of their end, with a counter in the destructor to tell a
 * dead object from a freed one. Each test calls EndOfFrame itself, as no frame loop runs here.
 */
#include "engine/core/asset.h"
#include "engine/core/log.h"
#include "engine/core/object.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace tessel {
namespace {

struct Thing : Object {
    explicit Thing(int* frees) : m_Frees(frees) {}
    ~Thing() override { ++*m_Frees; }
    // Records whether a Ref still finds the object during its last callback, which holds only
    // while the cell is emptied after OnDying.
    void OnDying() override { m_SeenWhileDying = m_Self.Get() == this; }
    Ref<Thing> m_Self;
    bool m_SeenWhileDying = false;
    int* m_Frees;
};

TEST(Object, IsFullyPresentUntilTheEndOfTheFrame)
{
    int frees = 0;
    auto* thing = new Thing(&frees);
    Ref<Thing> ref = thing;
    const int32_t id = ref.Id();
    Destroy(thing);
    // Queued twice on purpose: the second entry reads as none by the time it is reached, so
    // `frees` ends at 1.
    Destroy(thing);
    EXPECT_EQ(ref.Get(), thing);
    Graveyard::EndOfFrame();
    EXPECT_FALSE(ref);
    EXPECT_EQ(ref.Id(), id);
    EXPECT_EQ(frees, 1);
}

TEST(Object, DestroyNowEndsReferencesInsideTheCallAndMemoryLater)
{
    int frees = 0;
    auto* thing = new Thing(&frees);
    thing->m_Self = thing;
    Ref<Thing> ref = thing, copy = ref;
    DestroyNow(thing);
    EXPECT_TRUE(thing->m_SeenWhileDying); // still readable: somebody may be inside one of its callbacks
    EXPECT_FALSE(ref);
    // Both read as none, and that makes them equal.
    EXPECT_TRUE(ref == copy);
    DestroyNow(thing);
    EXPECT_EQ(frees, 0);
    Graveyard::EndOfFrame();
    EXPECT_EQ(frees, 1);
}

TEST(Object, AssetsOfABundleAreNotDestroyedByAccident)
{
    auto* asset = new Asset("shared.png");
    asset->SetBelongsToBundle(true);
    std::string error;
    Log::s_OnEntry = [&](const LogEntry& entry) { error = entry.m_Text; };
    DestroyNow(asset);
    // The handler writes to a local variable, so it must go before the test returns.
    Log::s_OnEntry.Clear();
    EXPECT_NE(error.find("shared.png"), std::string::npos);
    EXPECT_TRUE(asset->Alive());
    DestroyNow(asset, true);
    EXPECT_FALSE(asset->Alive());
    Graveyard::EndOfFrame();
}

TEST(Object, ReferencesAreCopiedAndDroppedOnAnyThread)
{
    int frees = 0;
    Ref<Thing> ref = new Thing(&frees);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([ref] {
            for (int i = 0; i < 10000; ++i)
                Ref<Thing> copy = ref;
        });
    for (auto& thread : threads)
        thread.join();
    // All copies of the four threads are gone and only `ref` is counted, because Holders leaves
    // out the object's own hold on its cell.
    EXPECT_EQ(ref->Holders(), 1);
    DestroyNow(ref.Get());
    Graveyard::EndOfFrame();
}

} // namespace
} // namespace tessel
