/*
 * Checks the convex hull that Melkman builds from loose points, first on fixed shapes and then on
 * random ones, and the setters of ConstraintUtils on scene objects. A hull comes back closed, with
 * its first point repeated at the end, so that neighbouring entries give all its edges.
 */
#include <gtest/gtest.h>

#include "core/helpers/constraint_utils.h"
#include "core/helpers/melkman.h"
#include "engine/base/random.h"

namespace kvrn {
namespace {

using Points = std::vector<Vec2>;

Points hullOf(const Points& points) { return make<Melkman>(points)->GetTubaoPoint(); }

TEST(Melkman, GivesTheHullCounterClockwise) {
  EXPECT_EQ(hullOf({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 1}}),
            (Points{{0, 2}, {0, 0}, {2, 0}, {2, 2}, {0, 2}}));
  // It begins with the point that comes last around the first of the lowest ones.
  EXPECT_EQ(hullOf({{1, 1}, {0, 2}, {1, 0}, {2, 2}, {0, 0}, {2, 0}, {2, 1}, {0, 0}}),
            (Points{{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}));
  // No points, two points or three in one line enclose no area, so there is no hull to give.
  for (const Points& flat : {Points{}, Points{{0, 0}, {1, 1}}, Points{{0, 0}, {1, 1}, {3, 3}}}) {
    EXPECT_THROW(hullOf(flat), std::invalid_argument);
  }
}

// Whatever the points, all lie left of each edge.
TEST(Melkman, HoldsAllPoints) {
  // The fixed seed repeats the same points on each run, so the round printed on failure can be
  // found again.
  Random random(7);
  for (int round = 0; round < 100; ++round) {
    Points points;
    // On a coarse grid, so that many lie in one line or on one place.
    for (int i = 0; i < 40; ++i) points.emplace_back(random.range(0, 8), random.range(0, 8));
    Points hull = hullOf(points);
    EXPECT_EQ(hull.front(), hull.back());
    for (size_t i = 1; i < hull.size(); ++i) {
      Vec2 edge = hull[i] - hull[i - 1];
      for (Vec2 p : points) {
        // This cross product is positive for a point left of the edge and zero on its line. For
        // the edge (2, 0) from the origin and the point (1, 1) it is 2 * 1 - 0 * 1 = 2.
        EXPECT_GE(edge.x * (p.y - hull[i - 1].y) - edge.y * (p.x - hull[i - 1].x), 0) << round;
      }
    }
  }
}

TEST(ConstraintUtils, SetsSourcesAndSwitches) {
  auto* object = SceneObject::create();
  auto* constraint = object->add<PositionConstraint>();
  auto &a = SceneObject::create()->transform(), &b = SceneObject::create()->transform();
  ConstraintUtils::SetPositionSource(constraint, &a, 1, 0);
  // Index 5 lies past the end, so the source is appended as the second one and leaves no gap. The
  // next call overwrites index 0.
  ConstraintUtils::SetPositionSource(constraint, &b, 2, 5);
  EXPECT_TRUE(ConstraintUtils::SetGameObjectConstraintComponentSource(object, &b, 3, 0));
  ASSERT_EQ(constraint->sources.size(), 2u);
  EXPECT_EQ(constraint->sources[0].weight, 3);
  ConstraintUtils::SetGameObjectConstraintComponentActive(object, true);
  EXPECT_TRUE(constraint->isOn);
  ConstraintUtils::SetPositionConstraintTranslationOffset(object, 1, 2, 3);
  EXPECT_EQ(constraint->translationOffset, Vec3(1, 2, 3));

  EXPECT_FALSE(ConstraintUtils::SetConstraintSource(constraint, nullptr, 1, 0));
  EXPECT_FALSE(ConstraintUtils::SetConstraintSource(nullptr, &a, 1, 0));
  EXPECT_EQ(ConstraintUtils::GetParentConstraint(object), nullptr);
  ConstraintUtils::SetGameObjectConstraintComponentActive(nullptr, true);
}

}  // namespace
}  // namespace kvrn
