// A place on a grid.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct CPos {
  static void describe(Class<CPos>& c);

  int32_t x = 0, y = 0;

  static const CPos InValidPos;  // marks a missing place
  static const CPos Zero;

  // Coordinates are expected within 46,340 around 0; beyond that, the sum of the squares wraps.
  float Magnitude() const;
  static float Distance(CPos a, CPos b) { return (a - b).Magnitude(); }
  int32_t GetHashCode() const { return x ^ y; }
  std::string ToString() const { return std::to_string(x) + "," + std::to_string(y); }

  bool operator==(const CPos&) const = default;
  CPos operator+(CPos other) const { return {wrapped(x, other.x), wrapped(y, other.y)}; }
  CPos operator-(CPos other) const { return {wrapped(x, 0u - other.x), wrapped(y, 0u - other.y)}; }

 private:
  static int32_t wrapped(uint32_t a, uint32_t b) { return static_cast<int32_t>(a + b); }
};

inline constexpr CPos CPos::InValidPos{-1000000, -1000000};
inline constexpr CPos CPos::Zero{};

}  // namespace kvrn
