#include "engine/base/random.h"

#include <cmath>
#include <random>

namespace engine {
namespace {

constexpr int kRadius = 1 << 20;

struct GridPoint {
  int64_t x, y, z;

  int64_t squared() const { return x * x + y * y + z * z; }
};

// A whole-number point within a sphere of kRadius, the centre left out: whole numbers come out the
// same on every machine, sums of floats may differ in the last digit.
GridPoint inSphere(Random& random) {
  auto draw = [&] { return random.rangeInt(-kRadius, kRadius + 1); };
  for (;;) {
    GridPoint point{draw(), draw(), draw()};
    int64_t squared = point.squared();
    if (squared > 0 && squared <= int64_t{kRadius} * kRadius) return point;
  }
}

Vec3 scaled(const GridPoint& point, double unit) {
  return Vec3(point.x / unit, point.y / unit, point.z / unit);
}

}  // namespace

Random& Random::shared() {
  static Random random(std::random_device{}());
  return random;
}

// SplitMix64: neighbouring seeds give unrelated sequences, which the users that seed with a frame
// or an index rely on.
uint32_t Random::next() {
  uint64_t bits = state_ += 0x9e3779b97f4a7c15;
  bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9;
  bits = (bits ^ (bits >> 27)) * 0x94d049bb133111eb;
  return static_cast<uint32_t>((bits ^ (bits >> 31)) >> 32);
}

float Random::range(float min, float max) {
  constexpr double steps = (1 << 24) - 1;
  return static_cast<float>(min + (double{max} - min) * (next() >> 8) / steps);
}

int Random::rangeInt(int min, int max) {
  if (max <= min) return min;
  uint64_t count = int64_t{max} - min;
  return static_cast<int>(min + static_cast<int64_t>(count * next() >> 32));
}

Vec3 Random::insideUnitSphere() { return scaled(inSphere(*this), kRadius); }

Vec3 Random::onUnitSphere() {
  GridPoint point = inSphere(*this);
  return scaled(point, std::sqrt(static_cast<double>(point.squared())));
}

}  // namespace engine
