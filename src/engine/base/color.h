// Colours: four floats, of which 0..1 is shown.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/vectors.h"

namespace engine {

// The same in bytes, as vertices and pixels hold it.
struct Color32 {
  uint8_t r = 0, g = 0, b = 0, a = 255;

  bool operator==(const Color32&) const = default;
};

struct Color {
  float r = 0, g = 0, b = 0, a = 1;

  bool operator==(const Color&) const = default;
};

inline constexpr Color kWhite{1, 1, 1, 1};
inline constexpr Color kBlack{0, 0, 0, 1};

// All four channels take part, and nothing is held to 0..1.
inline Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
inline Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
inline Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
inline Color operator*(Color c, float k) { return {c.r * k, c.g * k, c.b * k, c.a * k}; }

// Between a and b, for t held to 0..1.
Color lerp(Color a, Color b, float t);

// Materials hold colours and 4-vectors as one kind.
inline Vec4 toVec4(Color c) { return {c.r, c.g, c.b, c.a}; }
inline Color toColor(Vec4 v) { return {v.x, v.y, v.z, v.w}; }
// Rounded to the nearest of 256 steps.
Color32 toColor32(Color color);
Color toColor(Color32 color);

// "#" with 3, 4, 6 or 8 hexadecimal digits (r, g, b and perhaps a), or one of the names that rich
// text knows, in either case. None for any other text.
std::optional<Color> parseColor(std::string_view text);
// "#rrggbbaa", which `parseColor` reads.
std::string toText(Color color);

}  // namespace engine
