/*
 * Stateless vector and rotation helpers on top of GLM. Directions pass through withLengthOne(),
 * which keeps zero at zero, so callers can test for a missing direction instead of meeting NaN.
 * turn() builds the rotations about an axis; fromEuler() chains three of them, and toEuler() reads
 * the angles back from the matrix.
 */
#include "engine/base/vectors.h"

#include <fmt/format.h>

#include <glm/geometric.hpp>
#include <glm/mat3x3.hpp>

#include "engine/base/numbers.h"
#include "engine/base/scalars.h"

namespace engine {
namespace {

template <class V>
V withLengthOne(V v) {
  float length = glm::length(v);
  return length > 0 ? v / length : V(0);
}

Quat turn(float degrees, Vec3 unitAxis) {
  // The remainder is exact and lies in -180..180: 725 becomes 5, and 360 gives the identity
  // itself, not its negative.
  return glm::angleAxis(glm::radians(std::remainder(degrees, 360.f)), unitAxis);
}

// Rounding turns an angle of 0 into one just below it, which must not read as 360.
float wholeCircle(double radians) {
  double degrees = glm::degrees(radians);
  if (degrees < 0) degrees += 360;
  // An angle of -0.00001 has become 359.99999, which is past the limit of 359.9999 and so reads as
  // 0.
  return degrees < 360 - 1e-4 ? static_cast<float>(degrees) : 0.f;
}

}  // namespace

Vec2 normalized(Vec2 v) { return withLengthOne(v); }
Vec3 normalized(Vec3 v) { return withLengthOne(v); }
Vec4 normalized(Vec4 v) { return withLengthOne(v); }

Vec2 lerp(Vec2 a, Vec2 b, float t) { return glm::mix(a, b, clamp01(t)); }
Vec3 lerp(Vec3 a, Vec3 b, float t) { return glm::mix(a, b, clamp01(t)); }
Vec4 lerp(Vec4 a, Vec4 b, float t) { return glm::mix(a, b, clamp01(t)); }

Vec3 moveTowards(Vec3 current, Vec3 target, float step) {
  float distance = glm::distance(current, target);
  // For a step of 0 or more, equal points are caught by the comparison, so nothing is divided by a
  // distance of 0.
  return distance <= step ? target : current + (target - current) * (step / distance);
}

float angle(Vec3 a, Vec3 b) {
  a = withLengthOne(a);
  b = withLengthOne(b);
  if (a == Vec3(0) || b == Vec3(0)) return 0;
  // The tangent of half the angle is |a - b| / |a + b|. Unlike the arc cosine of the dot product,
  // this stays precise near 0 and 180.
  return glm::degrees(2 * std::atan2(glm::length(a - b), glm::length(a + b)));
}

Quat fromEuler(Vec3 degrees) {
  return turn(degrees.y, kUp) * turn(degrees.x, kRight) * turn(degrees.z, kForward);
}

// In doubles: near the poles the angles hang on the last digits.
Vec3 toEuler(Quat rotation) {
  glm::dmat3 m = glm::mat3_cast(glm::normalize(glm::dquat(rotation)));  // m[column][row]
  // The horizontal part of where +z ends up, which is the cosine of x. Near 0, y and z turn about
  // the same line, so z is set to 0 and y is read from the x column.
  double level = std::hypot(m[2][0], m[2][2]);
  double x = std::atan2(-m[2][1], level);
  if (level < 1e-5) return {wholeCircle(x), wholeCircle(std::atan2(-m[0][2], m[0][0])), 0};
  return {wholeCircle(x), wholeCircle(std::atan2(m[2][0], m[2][2])),
          wholeCircle(std::atan2(m[0][1], m[1][1]))};
}

Quat fromAxis(float degrees, Vec3 axis) {
  axis = normalized(axis);
  return axis == Vec3(0) ? Quat() : turn(degrees, axis);
}

Quat fromTo(Vec3 from, Vec3 to) { return Quat(normalized(from), normalized(to)); }

Quat lookRotation(Vec3 forward, Vec3 up) {
  forward = normalized(forward);
  Vec3 right = normalized(glm::cross(up, forward));
  // No right side exists when `forward` is parallel to `up` or zero.
  if (right == Vec3(0)) return fromTo(kForward, forward);
  return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

Quat slerp(Quat a, Quat b, float t) { return glm::slerp(a, b, clamp01(t)); }

Mat4 transformMatrix(Vec3 position, Quat rotation, Vec3 scale) {
  glm::mat3 turn = glm::mat3_cast(rotation);
  return {Vec4(turn[0] * scale.x, 0), Vec4(turn[1] * scale.y, 0), Vec4(turn[2] * scale.z, 0),
          Vec4(position, 1)};
}

Mat4 mapStretch(Vec3 fromStart, Vec3 fromEnd, Vec3 toStart, Vec3 toEnd) {
  Vec3 from = fromEnd - fromStart, to = toEnd - toStart;
  Mat4 map(1);
  if (from != Vec3(0)) {
    map = transformMatrix(Vec3(0), fromTo(from, to), Vec3(glm::length(to) / glm::length(from)));
  }
  // The position comes last, from where the start lands without it. Mapping x 1..3 onto 0..4
  // scales by 2, the start lands at 2, so the move is -2 and the end arrives at 6 - 2 = 4.
  map[3] = Vec4(toStart - transformPoint(map, fromStart), 1);
  return map;
}

std::string toText(Vec2 v) { return fmt::format("({}, {})", numberText(v.x), numberText(v.y)); }
std::string toText(Vec3 v) {
  return fmt::format("({}, {}, {})", numberText(v.x), numberText(v.y), numberText(v.z));
}
std::string toText(Vec4 v) {
  return fmt::format("({}, {}, {}, {})", numberText(v.x), numberText(v.y), numberText(v.z),
                     numberText(v.w));
}
std::string toText(Quat q) { return toText(Vec4(q.x, q.y, q.z, q.w)); }

}  // namespace engine
