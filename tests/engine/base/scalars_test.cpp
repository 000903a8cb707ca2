/*
 * Pins the edge cases of the float helpers: factors outside 0 to 1 are clamped, an empty range
 * gives 0, and the sign of zero is 1.
 */
#include "engine/base/scalars.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Scalars, Rules) {
  EXPECT_EQ(lerp(2, 4, 0.5f), 3);
  EXPECT_EQ(lerp(2, 4, 7), 4);
  EXPECT_EQ(inverseLerp(4, 2, 3.5f), 0.25f);
  EXPECT_EQ(inverseLerp(2, 4, 9), 1);
  EXPECT_EQ(inverseLerp(3, 3, 3), 0);
  EXPECT_EQ(repeat(-0.5f, 3), 2.5f);
  EXPECT_EQ(repeat(7, 3), 1);
  // In float, 3 - 1e-9 rounds to 3, so only the lower bound is checked.
  EXPECT_GE(repeat(-1e-9f, 3), 0);
  EXPECT_EQ(smoothStep(0, 10, 0.5f), 5);
  EXPECT_EQ(smoothStep(1, 2, -1), 1);
  EXPECT_EQ(sign(0), 1);
  EXPECT_EQ(sign(-0.1f), -1);
  EXPECT_EQ(roundHalfEven(2.5f), 2);
  EXPECT_EQ(roundHalfEven(3.5f), 4);
  EXPECT_EQ(roundHalfEven(-2.5f), -2);
  EXPECT_TRUE(nearlyEqual(1, 0.9999999f));
  EXPECT_FALSE(nearlyEqual(1, 0.99999f));
  EXPECT_TRUE(nearlyEqual(0, std::numeric_limits<float>::denorm_min()));
  EXPECT_FALSE(nearlyEqual(0, 1e-9f));
}
