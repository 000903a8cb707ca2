// A value over time, drawn through keys.
#pragma once

#include <vector>

namespace engine {

// Tangents are slopes (value per second); an infinite one holds the earlier key's value until the
// next. A weight is the share of the way to the neighbouring key at which the tangent's control
// point lies.
struct CurveKey {
  float time = 0;
  float value = 0;
  float inTangent = 0;
  float outTangent = 0;
  float inWeight = 1 / 3.f;
  float outWeight = 1 / 3.f;

  bool operator==(const CurveKey&) const = default;
};

class Curve {
 public:
  Curve() = default;
  // In any order.
  explicit Curve(const std::vector<CurveKey>& keys);
  static Curve straight(float startTime = 0, float startValue = 0, float endTime = 1,
                        float endValue = 1);

  // Answers the key's place in time order. A key at the same time is replaced.
  int add(const CurveKey& key);
  const std::vector<CurveKey>& keys() const { return keys_; }

  // Before the first and after the last key their values hold; without keys it is 0. Between two
  // keys the value may go beyond both.
  float evaluate(float time) const;

  bool operator==(const Curve&) const = default;

 private:
  std::vector<CurveKey> keys_;
};

}  // namespace engine
