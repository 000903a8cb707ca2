#include "engine/base/curve.h"

#include <algorithm>
#include <cmath>

#include "engine/base/scalars.h"

namespace engine {
namespace {

constexpr float kThird = 1 / 3.f;

// The curve between two keys runs through (0, start), (early, ...), (late, ...), (1, end) as `s`
// goes from 0 to 1. This finds the `s` at which it has come the share `x` of the way: times only
// grow with `s`, so Newton's steps are kept between bounds that close in.
double progressAt(double x, double early, double late) {
  double c = 3 * early, b = 3 * (late - 2 * early), a = 1 - b - c;
  double low = 0, high = 1, s = x;
  for (int i = 0; i < 50; ++i) {
    double error = ((a * s + b) * s + c) * s - x;
    if (std::abs(error) < 1e-9) break;
    (error < 0 ? low : high) = s;
    double next = s - error / ((3 * a * s + 2 * b) * s + c);
    s = next > low && next < high ? next : (low + high) / 2;
  }
  return s;
}

}  // namespace

Curve::Curve(const std::vector<CurveKey>& keys) {
  for (auto& key : keys) add(key);
}

Curve Curve::straight(float startTime, float startValue, float endTime, float endValue) {
  float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
  return Curve({{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}});
}

int Curve::add(const CurveKey& key) {
  auto place = std::ranges::lower_bound(keys_, key.time, {}, &CurveKey::time);
  if (place != keys_.end() && place->time == key.time) {
    *place = key;
  } else {
    place = keys_.insert(place, key);
  }
  return static_cast<int>(place - keys_.begin());
}

float Curve::evaluate(float time) const {
  if (keys_.empty()) return 0;
  if (!(time > keys_.front().time)) return keys_.front().value;
  if (time >= keys_.back().time) return keys_.back().value;

  auto next = std::ranges::upper_bound(keys_, time, {}, &CurveKey::time);
  const CurveKey &from = next[-1], &to = *next;
  // An endless slope makes a step.
  if (std::isinf(from.outTangent) || std::isinf(to.inTangent)) return from.value;

  float length = to.time - from.time;
  float s = (time - from.time) / length;
  float early = clamp01(from.outWeight), late = clamp01(to.inWeight);
  if (early != kThird || late != kThird) s = progressAt(s, early, 1 - late);
  float start = from.value, end = to.value;
  float leaving = start + from.outTangent * length * early;
  float arriving = end - to.inTangent * length * late;
  float rest = 1 - s;
  return rest * rest * (rest * start + 3 * s * leaving) + s * s * (3 * rest * arriving + s * end);
}

}  // namespace engine
