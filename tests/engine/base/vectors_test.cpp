/*
 * Checks the vector, rotation and matrix helpers against hand-computed cases. The axes are given
 * by kRight, kUp and kForward, angles are in degrees, and euler angles turn by z, then x, then y.
 * Rotations are compared by what they do to a direction or through sameTurn, because rounding and
 * sign can differ between equal turns. Several cases fix the answer for input without a direction:
 * no turn, a zero vector or an angle of 0.
 */
#include "engine/base/vectors.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

constexpr Vec3 kZero{0, 0, 0};

// The arguments are evaluated again for the message, so they must have no side effects.
#define EXPECT_CLOSE(a, b) EXPECT_LT(glm::distance(a, b), 2e-5f) << toText(a) << " " << toText(b)

// A quaternion and its negative describe the same turn, hence the absolute value.
bool sameTurn(Quat a, Quat b) { return std::abs(glm::dot(a, b)) > 1 - 1e-6f; }

TEST(Vectors, StartAsNothing) {
  EXPECT_EQ(transformMatrix(Vec3(), Quat()), Mat4());
  EXPECT_EQ(Mat4(), Mat4(1));
}

TEST(Vectors, EulerAnglesTurnByZThenXThenY) {
  struct {
    Vec3 euler, from, to;
  } cases[] = {
      {{0, 90, 0}, kForward, kRight}, {{0, 0, 90}, kRight, kUp},
      {{90, 0, 0}, kUp, kForward},    {{90, 90, 0}, kUp, kRight},
      {{0, 90, 90}, kRight, kUp},     {{90, 0, 90}, kRight, kForward},
      {{90, 90, 90}, kRight, kRight}, {{0, 450, 0}, kForward, kRight},
  };
  // For {90, 90, 0}, x takes up to forward and then y takes forward to right. In the opposite
  // order up would end at forward.
  for (auto& c : cases) EXPECT_CLOSE(fromEuler(c.euler) * c.from, c.to);
}

TEST(Vectors, EulerAnglesReadBackWithinAWholeCircle) {
  struct {
    Vec3 set, read;
  } cases[] = {
      {{10, 20, 30}, {10, 20, 30}},
      {{0, 0, -1030}, {0, 0, 50}},
      {{-10, -20, -30}, {350, 340, 330}},
      {{100, 0, 0}, {80, 180, 180}},
      {{0, 360, -1e-6f}, {0, 0, 0}},
      // Looking down or up, y takes over what z turned.
      {{90, 30, 10}, {90, 20, 0}},
      {{-90, 30, 10}, {270, 40, 0}},
  };
  // The angles read back lie from 0 to below 360: -1030 + 3 * 360 = 50. An x of 100 comes back as
  // 80 with y and z turned by 180, the same turn written differently.
  for (auto& c : cases) {
    Vec3 read = toEuler(fromEuler(c.set));
    EXPECT_LT(glm::distance(read, c.read), 1e-3f) << toText(c.set) << " reads " << toText(read);
  }
}

TEST(Vectors, EulerAnglesTellEveryTurn) {
  // The values at and just beside 90 degrees matter most, since y and z turn about the same axis
  // there and can't be told apart.
  for (float x : {-90.f, -89.99f, -45.f, 0.f, 89.9999f, 90.f, 135.f}) {
    for (float y = 0; y < 360; y += 30) {
      for (float z = 0; z < 360; z += 45) {
        Quat turn = fromEuler({x, y, z});
        Vec3 read = toEuler(turn);
        EXPECT_TRUE(sameTurn(fromEuler(read), turn)) << x << " " << y << " " << z;
        EXPECT_TRUE(read.x >= 0 && read.x < 360 && read.y >= 0 && read.y < 360 && read.z >= 0 &&
                    read.z < 360);
      }
    }
  }
}

TEST(Vectors, ShortestTurnBetweenDirections) {
  struct {
    Vec3 from, to;
    float degrees;
  } cases[] = {
      {{2, 0, 0}, {0, 0.1f, 0}, 90}, {{1, 2, 3}, {1, 2, 3}, 0},      {{0, 5, 0}, {0, -1, 0}, 180},
      {{0, 0, 1}, {0, 0, -2}, 180},  {{1, 2, 3}, {-1, -2, -3}, 180}, {{1, 0, 0}, {1, 0, 1}, 45},
  };
  for (auto& c : cases) {
    // For opposite directions the axis is open, so only the result and the size of the turn are
    // checked.
    Quat turn = fromTo(c.from, c.to);
    EXPECT_CLOSE(turn * normalized(c.from), normalized(c.to));
    EXPECT_NEAR(glm::degrees(glm::angle(turn)), c.degrees, 1e-3f);
    EXPECT_NEAR(angle(c.from, c.to), c.degrees, 1e-3f);
  }
  EXPECT_EQ(fromTo(kZero, kUp), Quat());
}

TEST(Vectors, LookRotationTurnsForwardAndKeepsUpright) {
  for (Vec3 forward : {Vec3(3, 0, 0), Vec3(0, 0, -1), Vec3(1, 2, -3)}) {
    Quat turn = lookRotation(forward);
    EXPECT_CLOSE(turn * kForward, normalized(forward));
    EXPECT_GT((turn * kUp).y, 0);
    EXPECT_NEAR((turn * kRight).y, 0, 1e-6f);
  }
  // Looking along the up direction leaves the upright undefined, so only the forward direction is
  // checked.
  EXPECT_CLOSE(lookRotation(kUp, kUp) * kForward, kUp);
  EXPECT_EQ(lookRotation(kZero), Quat());
}

TEST(Vectors, SlerpTakesTheShorterWayAndStaysBetweenItsEnds) {
  // From 350 to 30 the short way is 40 degrees across 0, which puts the middle at 10.
  Quat a = fromEuler({0, 350, 0}), b = fromEuler({0, 30, 0});
  EXPECT_TRUE(sameTurn(slerp(a, b, 0.5f), fromEuler({0, 10, 0})));
  EXPECT_TRUE(sameTurn(slerp(a, b, 7), b));
  EXPECT_TRUE(sameTurn(slerp(a, b, -1), a));
  EXPECT_EQ(lerp(kUp, kRight, 2), kRight);
}

TEST(Vectors, MatrixScalesThenTurnsThenMoves) {
  Mat4 matrix = transformMatrix({1, 2, 3}, fromEuler({0, 90, 0}), {2, 3, 4});
  // Scaled, the point is (0, 3, 4), turned it is (4, 3, 0), and moved it is (5, 5, 3). A vector
  // goes through the same steps without the move.
  EXPECT_CLOSE(transformPoint(matrix, {0, 1, 1}), Vec3(5, 5, 3));
  EXPECT_CLOSE(transformVector(matrix, {0, 1, 1}), Vec3(4, 3, 0));
}

TEST(Vectors, StretchIsMappedOntoStretch) {
  struct {
    Vec3 fromStart, fromEnd, toStart, toEnd, point, mapped;
  } cases[] = {
      {{0, 0, 0}, {1, 0, 0}, {5, 5, 0}, {5, 7, 0}, {0.5f, 1, 0}, {3, 6, 0}},  // turned, doubled
      {{1, 2, 3}, {4, 5, 6}, {1, 2, 3}, {4, 5, 6}, {7, 0, 1}, {7, 0, 1}},
      {{1, 0, 0}, {1, 0, 0}, {5, 0, 0}, {9, 0, 0}, {2, 1, 0}, {6, 1, 0}},  // no length: moved only
  };
  // In the first case the point is doubled to (1, 2, 0), turned from x to y into (-2, 1, 0), and
  // moved by (5, 5, 0) to (3, 6, 0).
  for (auto& c : cases) {
    Mat4 map = mapStretch(c.fromStart, c.fromEnd, c.toStart, c.toEnd);
    EXPECT_CLOSE(transformPoint(map, c.fromStart), c.toStart);
    EXPECT_CLOSE(transformPoint(map, c.point), c.mapped);
  }
}

TEST(Vectors, StepsAndAngles) {
  EXPECT_EQ(normalized(kZero), kZero);
  EXPECT_EQ(normalized(Vec2(0, -4)), Vec2(0, -1));
  EXPECT_EQ(moveTowards({1, 0, 0}, {1, 10, 0}, 4), Vec3(1, 4, 0));
  EXPECT_EQ(moveTowards({1, 9, 0}, {1, 10, 0}, 4), Vec3(1, 10, 0));
  // Start and target are the same, so there is no direction to divide by a length.
  EXPECT_EQ(moveTowards(kUp, kUp, 0), kUp);
  EXPECT_EQ(angle(kZero, kUp), 0);
}

TEST(Vectors, TextForms) {
  EXPECT_EQ(toText(Vec2(1, -0.5f)), "(1, -0.5)");
  EXPECT_EQ(toText(Vec3(1, 2, 0.99f)), "(1, 2, 0.99)");
  EXPECT_EQ(toText(Quat()), "(0, 0, 0, 1)");
}

}  // namespace
}  // namespace engine
