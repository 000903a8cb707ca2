/*
 * Checks that the generator repeats its sequence for a seed and that its numbers and points are
 * spread evenly. Exact values pin the sequence, so a change of algorithm fails here; the other
 * tests use fixed seeds and tolerances, which makes them repeatable.
 */
#include "engine/base/random.h"

#include <gtest/gtest.h>

#include <limits>
#include <set>

namespace engine {
namespace {

TEST(Random, SequenceDependsOnTheSeedAlone) {
  Random random(1234567);
  for (uint32_t expected : {1503580183u, 745795716u, 2285812965u})
    EXPECT_EQ(random.next(), expected);
  random.seed(1);
  EXPECT_EQ(random.range(-0.1f, 0.1f), 0.0133123109f);
  EXPECT_EQ(random.onUnitSphere(), Vec3(-0.120309986f, 0.567485213f, 0.814546525f));
}

TEST(Random, WholeNumbersLeaveOutTheUpperEnd) {
  Random random(7);
  std::set<int> seen;
  for (int i = 0; i < 200; ++i) seen.insert(random.rangeInt(-2, 3));
  EXPECT_EQ(seen, (std::set{-2, -1, 0, 1, 2}));
  EXPECT_EQ(random.rangeInt(4, 4), 4);
  // An empty or reversed range gives its lower end.
  EXPECT_EQ(random.rangeInt(4, 1), 4);
  constexpr int low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
  int positive = 0;
  // The distance between these ends does not fit an int, so computing it in int would overflow.
  for (int i = 0; i < 200; ++i) positive += random.rangeInt(low, high) > 0;
  EXPECT_NEAR(positive, 100, 40);
}

// Effects seed with a frame number or an index and look at the first numbers only.
TEST(Random, NeighbouringSeedsStartFarApart) {
  double sum = 0;
  for (int seed = 0; seed < 1000; ++seed) sum += Random(seed).value();
  EXPECT_NEAR(sum / 1000, 0.5, 0.05);
}

TEST(Random, PointsFillTheSphere) {
  Random random(3);
  Vec3 sum;
  int inner = 0;
  for (int i = 0; i < 4000; ++i) {
    Vec3 inside = random.insideUnitSphere(), on = random.onUnitSphere();
    ASSERT_LE(glm::length(inside), 1);
    ASSERT_NEAR(glm::length(on), 1, 1e-6f);
    inner += glm::length(inside) < 0.5f;
    sum += on;
  }
  EXPECT_NEAR(inner, 500, 100);  // an eighth of the room
  // The mean of 4000 evenly spread unit vectors has a length of about 1 / sqrt(4000) = 0.016.
  EXPECT_LT(glm::length(sum / 4000.f), 0.05f);
}

}  // namespace
}  // namespace engine
