// Vectors, rotations and matrices, with the directions of our space: x right, y up, z forward; +y
// turns +z towards +x, +z turns +x towards +y. Angles are degrees.
//
// A new vector is zero, a new rotation or matrix the identity; Quat's constructor takes w first.
// What GLM itself offers (dot, cross, length, distance, inverse, q * v, q1 * q2) is called as it
// is.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <string>

namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Mat4 = glm::mat4;

inline constexpr Vec3 kRight{1, 0, 0};
inline constexpr Vec3 kUp{0, 1, 0};
inline constexpr Vec3 kForward{0, 0, 1};

// The vector of length 1 in the same direction; zero stays zero.
Vec2 normalized(Vec2 v);
Vec3 normalized(Vec3 v);
Vec4 normalized(Vec4 v);

// Between a and b, for t held to 0..1. Code that wants to overshoot calls glm::mix.
Vec2 lerp(Vec2 a, Vec2 b, float t);
Vec3 lerp(Vec3 a, Vec3 b, float t);
Vec4 lerp(Vec4 a, Vec4 b, float t);

// From `current` straight towards `target`, by `step` at most.
Vec3 moveTowards(Vec3 current, Vec3 target, float step);

// 0..180; 0 when one of them has no length.
float angle(Vec3 a, Vec3 b);

// Turns by z, then x, then y.
Quat fromEuler(Vec3 degrees);
// Each angle in 0..360 (360 itself reads as 0). Looking straight up or down, all turning about the
// vertical is told as y.
Vec3 toEuler(Quat rotation);
// The axis may have any length; none gives no rotation.
Quat fromAxis(float degrees, Vec3 axis);
// The shortest turn from one direction to the other; between opposite ones about some axis square
// to them.
Quat fromTo(Vec3 from, Vec3 to);
// Turns +z to `forward`, and +y as near to `up` as that allows.
Quat lookRotation(Vec3 forward, Vec3 up = kUp);
// The shorter way round, for t held to 0..1.
Quat slerp(Quat a, Quat b, float t);

// Scales, then turns, then moves.
Mat4 transformMatrix(Vec3 position, Quat rotation, Vec3 scale = Vec3(1));
// The move, turn and even scale that carry one stretch onto another, `fromStart` to `toStart` and
// `fromEnd` to `toEnd`. A stretch without length can only be moved.
Mat4 mapStretch(Vec3 fromStart, Vec3 fromEnd, Vec3 toStart, Vec3 toEnd);

inline Vec3 transformPoint(const Mat4& matrix, Vec3 point) { return Vec3(matrix * Vec4(point, 1)); }
// Without the matrix's position.
inline Vec3 transformVector(const Mat4& matrix, Vec3 vector) {
  return Vec3(matrix * Vec4(vector, 0));
}

// "(1, 0.5, 0)"; a rotation as x, y, z, w.
std::string toText(Vec2 v);
std::string toText(Vec3 v);
std::string toText(Vec4 v);
std::string toText(Quat q);

}  // namespace engine
