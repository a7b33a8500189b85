#include "engine/core/turn.h"

#include <gtest/gtest.h>

#include <optional>

namespace tessel {
namespace {

struct Loader : Object {
    Turns m_Turns{this};
};

TEST(Turn, IsLostToTheNextOneWhenGivenUpAndWithItsOwner)
{
    std::optional<Turns> turns(std::in_place);
    const Turn first = turns->Take();
    EXPECT_TRUE(first);
    const Turn second = turns->Take();
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
    turns->End();
    EXPECT_FALSE(second || turns->IsTaken());
    const Turn third = turns->Take();
    EXPECT_TRUE(third && !second);
    turns.reset();
    EXPECT_FALSE(third);
    EXPECT_FALSE(Turn());
}

// The memory of a destroyed object stays until the frame ends, and its fields with it.
TEST(Turn, EndsWhenItsOwnerIsDestroyed)
{
    auto* owner = new Loader;
    const Turn turn = owner->m_Turns.Take();
    EXPECT_TRUE(turn);
    DestroyNow(owner);
    EXPECT_FALSE(turn);
    Graveyard::EndOfFrame();
    EXPECT_FALSE(turn);
}

} // namespace
} // namespace tessel
