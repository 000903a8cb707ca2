// Arithmetic on single floats.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

inline float clamp(float value, float low, float high) {
  return value < low ? low : value > high ? high : value;
}

inline float clamp01(float value) { return clamp(value, 0, 1); }

// From a to b as t goes from 0 to 1; beyond that, the nearer end.
inline float lerp(float a, float b, float t) { return a + (b - a) * clamp01(t); }

// Where a value lies between a and b, from 0 to 1; equal ends give 0.
inline float inverseLerp(float a, float b, float value) {
  return a == b ? 0 : clamp01((value - a) / (b - a));
}

// The rest of a value in a cycle of the given length; never negative.
inline float repeat(float value, float length) {
  return clamp(value - std::floor(value / length) * length, 0, length);
}

// From a to b with a soft start and end.
inline float smoothStep(float a, float b, float t) {
  t = clamp01(t);
  t = t * t * (3 - 2 * t);
  return b * t + a * (1 - t);
}

// 1 for 0 and above, else -1.
inline float sign(float value) { return value >= 0 ? 1 : -1; }

// The nearest whole number; halves go to the even one.
inline float roundHalfEven(float value) { return std::nearbyint(value); }

inline bool nearlyEqual(float a, float b) {
  constexpr float tiny = 8 * std::numeric_limits<float>::denorm_min();
  return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), tiny);
}

}  // namespace engine
