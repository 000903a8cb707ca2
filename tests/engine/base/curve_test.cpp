#include "engine/base/curve.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

TEST(Curve, KeysStayInTimeOrder) {
  Curve curve({{2, 20}, {1, 10}});
  EXPECT_EQ(curve.add({3, 30}), 2);
  EXPECT_EQ(curve.add({1, 11}), 0);  // takes the place of the key at that time
  EXPECT_EQ(curve, Curve({{1, 11}, {2, 20}, {3, 30}}));
}

TEST(Curve, ValuesBetweenTwoKeys) {
  constexpr float endless = std::numeric_limits<float>::infinity();
  struct {
    const char* what;
    CurveKey from, to;
    float time, value;
  } cases[] = {
      {"flat tangents", {0, 0}, {1, 1}, 0.25f, 0.15625f},
      {"not starting at 0", {2, 10}, {6, 30}, 3, 13.125f},
      {"straight", {0, 0, 0, 0.5f}, {2, 1, 0.5f}, 0.6f, 0.3f},
      {"overshoot", {0, 0, 0, 8}, {1, 1}, 0.5f, 1.5f},
      {"held before the first key", {1, 5, 9, 9}, {2, 7}, 0, 5},
      {"held after the last key", {1, 5}, {2, 7, 9, 9}, 3, 7},
      {"step", {0, 3, 0, endless}, {1, 4}, 0.99f, 3},
      // Without weights the control points lie on the keys, which makes a straight line; with full
      // ones they lie above each other's keys.
      {"weights 0", {0, 0, 0, 9, 0, 0}, {1, 1, 9, 0, 0, 0}, 0.3f, 0.3f},
      {"weights 1", {0, 0, 0, 0, 0, 1}, {1, 1, 0, 0, 1, 0}, 0.4375f, 0.15625f},
      {"weights 1, late", {0, 0, 0, 0, 0, 1}, {1, 1, 0, 0, 1, 0}, 0.5625f, 0.84375f},
      {"one weight", {0, 0, 0, 2, 0, 0.5f}, {1, 1}, 0.5625f, 0.875f},
  };
  for (auto& c : cases)
    EXPECT_NEAR(Curve({c.from, c.to}).evaluate(c.time), c.value, 2e-6f) << c.what;
}

TEST(Curve, FewKeys) {
  EXPECT_EQ(Curve().evaluate(3), 0);
  EXPECT_EQ(Curve({{1, 5}}).evaluate(3), 5);
  EXPECT_FLOAT_EQ(Curve::straight().evaluate(0.7f), 0.7f);
  EXPECT_EQ(Curve::straight(1, 4, 1, 5).evaluate(1), 5);
}

// The spring of a pressed button: each key's value is met exactly, and the weights keep the way
// between them free of jumps.
TEST(Curve, WeightedCurveRunsThroughItsKeys) {
  Curve curve({{0, 0, 7.359f, 0.088f, 0, 0.089f},
               {0.498f, 0.985f, -3.791f, 0.858f, 0.333f, 0.333f},
               {0.594f, 0.017f, -6.246f, -6.246f, 0.333f, 0.413f},
               {0.71f, -0.423f, -0.144f, -0.144f, 0.333f, 0.333f},
               {0.928f, 0.142f, 0.76f, 0.76f, 0.333f, 0.333f},
               {1, 0, -1.702f, -1.702f, 0.952f, 0}});
  for (auto& key : curve.keys()) EXPECT_NEAR(curve.evaluate(key.time), key.value, 1e-5f);
  float last = 0;
  for (int i = 0; i <= 10000; ++i) {
    float value = curve.evaluate(i / 10000.f);
    ASSERT_LT(std::abs(value - last), 0.004f) << i;
    last = value;
  }
}

}  // namespace
}  // namespace engine
