/*
 * Checks the geometry functions against values worked out by hand and at the edges of their
 * ranges: turns about one axis, halves, malformed colours and places that are no finite number.
 * Vectors are compared through ExpectNear, which allows 0.001 on each axis.
 */
#include "engine/core/geometry.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

void ExpectNear(Vec3 a, Vec3 b)
{
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(a[i], b[i], 1e-3f) << "axis " << i;
}

TEST(Geometry, RotationsTurnTheWayTheClientExpects)
{
    const float root = std::sqrt(0.5f);
    ExpectNear(FromEuler({0, 0, 45}) * Vec3(1, 0, 0), {root, root, 0});
    ExpectNear(FromEuler({0, 45, 0}) * Vec3(0, 0, 1), {root, 0, root});
    // x stays within 0…90 or 270…360 here, the range ToEuler reads back, so the same three numbers
    // must return.
    for (Vec3 angles : {Vec3(10, 20, 30), Vec3(350, 200, 5), Vec3(0, 0, 0), Vec3(80, 300, 120)})
        ExpectNear(ToEuler(FromEuler(angles)), angles);
    // At x = 90 y and z merge, so the effect on a vector is compared instead of the angles.
    ExpectNear(FromEuler(ToEuler(FromEuler({90, 30, 0}))) * Vec3(1, 2, 3), FromEuler({90, 30, 0}) * Vec3(1, 2, 3));
    ExpectNear(LookRotation({1, 0, 0}) * Vec3(0, 0, 1), {1, 0, 0});
    // Forward equals the default up, which takes the substitute branch.
    ExpectNear(LookRotation({0, 1, 0}) * Vec3(0, 0, 1), {0, 1, 0});
}

TEST(Geometry, SmallFunctionsAtTheirEdges)
{
    EXPECT_EQ(RoundHalfEven(2.5), 2);
    EXPECT_EQ(RoundHalfEven(3.5), 4);
    EXPECT_EQ(RoundHalfEven(-2.5), -2);
    EXPECT_FLOAT_EQ(Repeat(-30, 360), 330);
    EXPECT_FLOAT_EQ(SignedAngle({1, 0}, {0, 1}), 90);
    EXPECT_FLOAT_EQ(SignedAngle({0, 1}, {1, 0}), -90);
    EXPECT_EQ(Color32(Color{2, -1, 0.5f, 1}), Color32(255, 0, 128, 255));
    float velocity = 0, value = 0;
    // Four seconds at a time of 0.1 leave next to nothing of the distance.
    for (int i = 0; i < 200; ++i)
        value = SmoothDamp(value, 10, velocity, 0.1f, 0.02f);
    EXPECT_NEAR(value, 10, 1e-3f);
    Color color;
    EXPECT_TRUE(Color::Parse("#ff000080", color));
    EXPECT_EQ(Color32(color), Color32(255, 0, 0, 128));
    // The right length with bad digits at the end: the parse stops after "ff00".
    EXPECT_FALSE(Color::Parse("#ff00zz", color));
    Bounds box{Vec3(0), Vec3(1)};
    ExpectNear(box.ClosestPoint({3, 0.5f, -9}), {1, 0.5f, -1});
}

TEST(Geometry, NoiseStaysInItsRangeAtAnyPlace)
{
    // A NaN result would fail too, as it compares false with both limits.
    for (const float at : {-3.3f, 3e38f, -INFINITY, NAN}) {
        EXPECT_GE(Perlin(at, 0.4f), 0) << at;
        EXPECT_LE(Perlin(0.4f, at), 1) << at;
    }
}

} // namespace
} // namespace tessel
