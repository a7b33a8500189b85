/*
 * Puts plain ints and the layers of Lamp objects under wishes and checks the setting as wishes
 * come, end and are renewed. The expected values rest on one rule: when the wishes change, the
 * setting is read first, and whatever differs from the value last written goes into the original.
 * Tests therefore write to the setting directly to play the part of other code.
 */
#include "engine/core/wishes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace tessel {
namespace {

struct Lamp : Object {
    int m_Layers = 0b1111;
};

class WishesTest : public testing::Test {
protected:
    int m_Value = 1;
    Wishes<int> m_Wishes{[this] { return m_Value; }, [this](int value) { m_Value = value; }};
};

TEST_F(WishesTest, EndInAnyOrderAndLeaveWhatWasThere)
{
    std::vector<int> order{0, 1, 2};
    do {
        std::vector<Wish> held{m_Wishes.Want(10), m_Wishes.Want(11), m_Wishes.Want(12)};
        EXPECT_EQ(m_Value, 12);
        for (int ends : order) {
            held[ends].reset();
            const auto newest = std::find_if(held.rbegin(), held.rend(), [](const Wish& wish) { return !!wish; });
            // Turns the reverse position into an index: with only held[1] left the distance to
            // rend is 2, so 11 is expected.
            EXPECT_EQ(m_Value, newest == held.rend() ? 1 : 10 + (held.rend() - newest - 1));
        }
    } while (std::next_permutation(order.begin(), order.end()));
}

TEST_F(WishesTest, KeepWhatOthersSetMeanwhile)
{
    Wish first = m_Wishes.Want(10), second = m_Wishes.Want(11);
    // 5 is not the 11 last written, so it becomes the original and outlasts both wishes.
    m_Value = 5;
    EXPECT_EQ(m_Wishes.Original(), 5);
    second.reset();
    EXPECT_EQ(m_Value, 10);
    first.reset();
    EXPECT_EQ(m_Value, 5);
}

TEST_F(WishesTest, StayOverWhatTheOwnerDecides)
{
    m_Wishes.SetOriginal(2);
    EXPECT_EQ(m_Value, 2);
    Wish wish = m_Wishes.Want(10);
    for (const int decided : {3, 10}) { // also when that is what is wanted
        m_Wishes.SetOriginal(decided);
        EXPECT_EQ(m_Value, 10);
        EXPECT_EQ(m_Wishes.Original(), decided);
    }
    wish.reset();
    EXPECT_EQ(m_Value, 10);
}

TEST_F(WishesTest, ThatAreRenewedAreTheNewest)
{
    Wish first, second = m_Wishes.Want(11);
    for (int wanted : {12, 13}) {
        // In the first round `first` is empty and Renew makes a new wish; in the second it finds
        // the old one and moves it behind the 20.
        m_Wishes.Renew(first, wanted);
        EXPECT_EQ(m_Value, wanted);
        m_Wishes.Renew(second, 20);
        EXPECT_EQ(m_Value, 20);
    }
    second.reset();
    EXPECT_EQ(m_Value, 13);
    m_Value = 4; // a script, in the middle of an animation
    m_Wishes.Renew(first, 14);
    EXPECT_EQ(m_Value, 14);
    first.reset();
    EXPECT_EQ(m_Value, 4);
}

TEST(StubbornWishes, LeaveWhatWasThere)
{
    int value = 1;
    Wishes<int> upToTen([&] { return value; }, [&](int wanted) { value = std::min(wanted, 10); });
    Wish wish = upToTen.Want(99);
    EXPECT_EQ(value, 10);
    // The setting was read back after the write, so 10 counts as written. Compared with 99 it
    // would pass for somebody else's value and stay.
    wish.reset();
    EXPECT_EQ(value, 1);
}

TEST(WishesThatHearOfTheirSetting, MayEndInsideIt)
{
    int value = 1;
    Wish first, second;
    Wishes<int> setting([&] { return value; },
                        [&](int wanted) {
                            value = wanted;
                            if (wanted == 3)
                                first.reset();
                        });
    first = setting.Want(2);
    second = setting.Want(3);
    EXPECT_EQ(value, 3);
    second.reset();
    EXPECT_EQ(value, 1);
}

TEST(WishesOfAClass, StayOutOfClones)
{
    WishesOf<Lamp, int> layers([](const Lamp& lamp) { return lamp.m_Layers; },
                               [](Lamp& lamp, int value) { lamp.m_Layers = value; });
    auto *lamp = new Lamp, *copy = new Lamp, *other = new Lamp;
    const Wish wish = layers[*lamp].Want(5);
    copy->m_Layers = lamp->m_Layers;
    other->m_Layers = 3;
    const int holders = other->Holders();
    // Makes a setting that refers to `other` and drops it at once, since the map holds it only
    // weakly.
    layers[*other];
    EXPECT_EQ(other->Holders(), holders) << "a passing asset would never end";
    AWishesOf::LeaveOutOf({{lamp->Id(), copy}});
    EXPECT_EQ(copy->m_Layers, 0b1111);
    EXPECT_EQ(lamp->m_Layers, 5);
    for (Lamp* one : {lamp, copy, other})
        DestroyNow(one);
    Graveyard::EndOfFrame();
}

TEST(BitWishes, ChangeTheirOwnBitsOnly)
{
    WishesOf<Lamp, int, Bits<int>> layers([](const Lamp& lamp) { return lamp.m_Layers; },
                                          [](Lamp& lamp, int value) { lamp.m_Layers = value; });
    auto *lamp = new Lamp, *other = new Lamp;
    Wish focus = layers[*lamp].Want({.m_Off = 0b0011});
    Wish split = layers[*lamp].Want({.m_On = 0b10000, .m_Off = 0b0010});
    EXPECT_EQ(lamp->m_Layers, 0b11100);
    EXPECT_EQ(other->m_Layers, 0b1111);

    lamp->m_Layers &= ~0b1000; // a script reads it, changes one bit and writes it
    // Only 0b1000 differs from the 0b11100 written, so the original becomes 0b0111; `split` then
    // clears 0b0010 and sets 0b10000.
    focus.reset();
    EXPECT_EQ(lamp->m_Layers, 0b10101);
    split.reset();
    EXPECT_EQ(lamp->m_Layers, 0b0111);

    focus = layers[*lamp].Want({.m_Off = 0b0011});
    lamp->m_Layers = 0b1111; // a script that wants them all
    // 0b0100 was written and 0b1111 found: the three differing bits come from the script, the
    // fourth from the original.
    focus.reset();
    EXPECT_EQ(lamp->m_Layers, 0b1111);

    split = layers[*lamp].Want({.m_On = 0b10000});
    DestroyNow(lamp);
    split.reset();
    DestroyNow(other);
    Graveyard::EndOfFrame();
}

} // namespace
} // namespace tessel
