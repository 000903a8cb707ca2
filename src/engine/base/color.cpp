/*
 * Turns colours into bytes and text and back. Text becomes one 32-bit number with red in the
 * highest byte, which passes through `Color32` to floats; the way out rounds the floats to bytes
 * and prints those. Nothing is kept between calls.
 */
#include "engine/base/color.h"

#include <fmt/format.h>

#include <utility>

#include "engine/base/numbers.h"
#include "engine/base/scalars.h"
#include "engine/base/text.h"

namespace engine {
namespace {

constexpr std::pair<std::string_view, uint32_t> kNames[] = {
    {"aqua", 0x00ffff},   {"black", 0x000000},     {"blue", 0x0000ff},    {"brown", 0xa52a2a},
    {"cyan", 0x00ffff},   {"darkblue", 0x0000a0},  {"fuchsia", 0xff00ff}, {"green", 0x008000},
    {"grey", 0x808080},   {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},    {"magenta", 0xff00ff},
    {"maroon", 0x800000}, {"navy", 0x000080},      {"olive", 0x808000},   {"orange", 0xffa500},
    {"purple", 0x800080}, {"red", 0xff0000},       {"silver", 0xc0c0c0},  {"teal", 0x008080},
    {"white", 0xffffff},  {"yellow", 0xffff00},
};

Color fromBytes(uint32_t rgba) {
  return toColor(
      Color32{uint8_t(rgba >> 24), uint8_t(rgba >> 16), uint8_t(rgba >> 8), uint8_t(rgba)});
}

uint8_t toByte(float channel) { return static_cast<uint8_t>(clamp01(channel) * 255 + 0.5f); }

}  // namespace

Color lerp(Color a, Color b, float t) { return toColor(lerp(toVec4(a), toVec4(b), t)); }

Color32 toColor32(Color color) {
  return {toByte(color.r), toByte(color.g), toByte(color.b), toByte(color.a)};
}

Color toColor(Color32 color) {
  return {color.r / 255.f, color.g / 255.f, color.b / 255.f, color.a / 255.f};
}

std::optional<Color> parseColor(std::string_view text) {
  if (!text.starts_with('#')) {
    for (auto& [name, rgb] : kNames) {
      // The table has no alpha, so the shift makes room for a full one: 0xffa500 becomes
      // 0xffa500ff.
      if (equalIgnoringCase(text, name)) return fromBytes(rgb << 8 | 0xff);
    }
    return {};
  }
  std::string digits;
  // Up to four digits are doubled: "#f80" becomes "ff8800", then "ff8800ff". Other counts miss the
  // eight digits asked for below: "#12" ends as "1122" and gives none.
  bool isShort = text.size() <= 5;
  for (char digit : text.substr(1)) digits.append(isShort ? 2 : 1, digit);
  if (digits.size() == 6) digits += "ff";
  auto rgba = digits.size() == 8 ? parseHex(digits) : std::nullopt;
  if (!rgba) return {};
  return fromBytes(*rgba);
}

std::string toText(Color color) {
  auto [r, g, b, a] = toColor32(color);
  return fmt::format("#{:02x}{:02x}{:02x}{:02x}", r, g, b, a);
}

}  // namespace engine
