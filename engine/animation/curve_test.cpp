/*
 * Checks what curves and gradients give between their keys, at steps, beyond the ends and without
 * keys, and that a refused list changes nothing.
 */
#include "engine/animation/curve.h"

#include <gtest/gtest.h>

#include <cmath>

namespace tessel {

TEST(Curve, FollowsHermiteBetweenKeysAndIsClampedBeyond)
{
    Curve curve;
    EXPECT_EQ(curve.At(1), 0);
    // Given out of order, so the results rest on the sorting too. The infinite slope makes a step
    // of the stretch from 3 to 4.
    curve.SetKeys({{4, 0, INFINITY, 0}, {1, 2, 9, 3}, {3, 6, -1, 0}});
    // Half way: (2 + 6) / 2 + span 2 * (3 - -1) / 8. At a quarter the weights are 27/32, 9/64, 5/32 and -3/64.
    EXPECT_FLOAT_EQ(curve.At(2), 5);
    EXPECT_FLOAT_EQ(curve.At(1.5f), 3.5625f);
    EXPECT_EQ(curve.At(3.9f), 6); // a step
    EXPECT_EQ(curve.At(-5), 2);
    EXPECT_EQ(curve.At(NAN), 2);
    EXPECT_EQ(curve.At(INFINITY), 0);
    EXPECT_FLOAT_EQ(Curve::Linear(0, 1, 4, 3).At(1), 1.5f);
    EXPECT_EQ(Curve::Linear(1, 1, 1, 3).At(1), 3);

    EXPECT_THROW(curve.SetKeys({{0, 0}, {NAN, 1}}), std::invalid_argument);
    EXPECT_EQ(curve.GetKeys().size(), 3u);
}

TEST(Gradient, BlendsItsNeighbours)
{
    Gradient gradient;
    EXPECT_EQ(gradient.At(0), Color::Clear());
    gradient.SetKeys({{1, {0, 4, 0, 0}}, {0.5f, {1, 0, 0, 1}}});
    // Half way from the key at 0.5 to the one at 1; channels above 1 are kept.
    EXPECT_EQ(gradient.At(0.75f), (Color{0.5f, 2, 0, 0.5f}));
    EXPECT_EQ(gradient.At(0), (Color{1, 0, 0, 1}));
}

} // namespace tessel
