// Random numbers whose sequence depends on the seed alone, on every machine.
#pragma once

#include <cstdint>

#include "engine/base/vectors.h"

namespace engine {

class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed) {}

  // The one that everybody draws from, on the main thread; it starts differently in each run. Who
  // needs a sequence of his own keeps a generator of his own.
  static Random& shared();

  void seed(uint64_t seed) { state_ = seed; }

  uint32_t next();
  float value() { return range(0, 1); }  // both ends included
  float range(float min, float max);     // both ends included
  int rangeInt(int min, int max);        // without max; min when there is nothing between them
  Vec3 insideUnitSphere();
  Vec3 onUnitSphere();

 private:
  uint64_t state_;
};

}  // namespace engine
