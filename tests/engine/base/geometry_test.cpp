/*
 * Checks rectangles, boxes and ray hits with numbers that can be worked out by hand. Rays answer
 * with a multiple of their direction vector, not with a length, and the tests of scaled objects
 * rest on that.
 */
#include "engine/base/geometry.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Rect, NeighboursShareNoPoint) {
  // A rectangle is given as corner and size, and its right edge does not belong to it: x = 2 lies
  // in the right one alone.
  Rect left{0, 0, 2, 1}, right{2, 0, 2, 1};
  EXPECT_TRUE(right.contains({2, 0.5f}));
  EXPECT_FALSE(left.contains({2, 0.5f}));
  EXPECT_FALSE(left.overlaps(right));
  EXPECT_TRUE(left.overlaps({1.5f, -1, 1, 9}));
  EXPECT_FALSE(left.overlaps({0, 3, 2, 1}));
  EXPECT_EQ(Rect::fromCorners({1, 2}, {4, 8}), (Rect{1, 2, 3, 6}));
  EXPECT_EQ(toText(right), "(2, 0, 2, 1)");
}

TEST(Bounds, GrowAndTurn) {
  Vec3 points[] = {{1, 5, 0}, {3, 2, -1}};
  EXPECT_EQ(Bounds::around(points), (Bounds{{1, 2, -1}, {3, 5, 0}}));
  EXPECT_EQ(Bounds::around({}), Bounds());

  Bounds cube = Bounds::fromCenter({0, 0, 0}, {2, 2, 2});
  // Turned by 45 degrees, a side of 2 spans 2 * sqrt(2) = 2.828 along x and z. The scale of -3
  // mirrors y, yet the size must come out as 6 and not negative.
  Bounds turned = transformed(cube, transformMatrix({10, 0, 0}, fromEuler({0, 45, 0}), {1, -3, 1}));
  EXPECT_LT(glm::distance(turned.center(), Vec3(10, 0, 0)), 1e-5f);
  EXPECT_LT(glm::distance(turned.size(), Vec3(2.8284271f, 6, 2.8284271f)), 1e-5f);
  EXPECT_TRUE(turned.contains({11, -3, 0}));
  EXPECT_FALSE(turned.contains({11, -3.1f, 0}));
}

TEST(Ray, DistancesToShapes) {
  constexpr float none = -1;
  Bounds box = Bounds::fromCenter({0, 0, 5}, {2, 2, 2});
  struct {
    // Doubling the direction halves the answer: the box front at z = 4 is met at 2.
    Ray ray;
    float box, sphere,
        triangle;  // the sphere lies inside the box, the triangle fills half its front
  } cases[] = {
      {{{0, 0, 0}, {0, 0, 1}}, 4, 4, 4},
      {{{0, 0, 0}, {0, 0, 2}}, 2, 2, 2},
      {{{0.9f, -0.9f, 0}, {0, 0, 1}}, 4, none, 4},
      {{{0.9f, 0.9f, 0}, {0, 0, 1}}, 4, none, none},
      {{{-0.9f, -1.1f, 0}, {0, 0, 1}}, none, none, none},
      {{{0, 0, 0}, {0, 0, -1}}, none, none, none},
      {{{0, 0, 5}, {0, 0, -1}}, none, none, 1},  // from inside; the triangle's back
      {{{0, 0, 10}, {0, 0, -1}}, 4, 4, 6},
      {{{5, 0, 5}, {-1, 0, 0}}, 4, 4, none},
      {{{5, 5, 5}, {-1, -1, 0}}, 4, 4.2928932f, none},
  };
  // The third ray passes the sphere, as 0.81 + 0.81 is more than 1, but hits the triangle exactly
  // on its slanted edge, which counts. From inside, box and sphere report nothing.
  for (auto& c : cases) {
    SCOPED_TRACE(toText(c.ray.origin) + toText(c.ray.direction));
    EXPECT_FLOAT_EQ(rayBounds(c.ray, box).value_or(none), c.box);
    EXPECT_FLOAT_EQ(raySphere(c.ray, {0, 0, 5}, 1).value_or(none), c.sphere);
    EXPECT_FLOAT_EQ(rayTriangle(c.ray, {-1, -1, 4}, {1, -1, 4}, {-1, 1, 4}).value_or(none),
                    c.triangle);
  }
}

TEST(Ray, AnswersWorldDistancesInsideAScaledObject) {
  Mat4 object = transformMatrix({0, 0, 10}, fromEuler({0, 90, 0}), {4, 1, 1});
  // The direction must not be normalized on the way into the object's space. The box reaches 4 *
  // 0.5 = 2 towards the viewer from z = 10, hence 8 in world units.
  Ray local = transformed(Ray{{0, 0, 0}, kForward}, glm::inverse(object));
  auto distance = rayBounds(local, Bounds::fromCenter({0, 0, 0}, {1, 1, 1}));
  EXPECT_NEAR(distance.value_or(-1), 8, 1e-5f);
}

TEST(Ray, LineMeetsPlaneOnBothSides) {
  Ray ray{{0, 3, 0}, {0, -1, 1}};
  EXPECT_FLOAT_EQ(linePlane(ray, {7, 1, 7}, kUp).value(), 2);
  // Neither length nor sign of the normal matters, and a plane behind the origin gives a negative
  // distance.
  EXPECT_FLOAT_EQ(linePlane(ray, {7, 4, 7}, -2.f * kUp).value(), -1);
  // The line runs parallel to this plane.
  EXPECT_FALSE(linePlane(ray, {7, 1, 7}, kRight));
}

}  // namespace
}  // namespace engine
