/*
 * Reads colour texts, turns float colours into bytes and back, and does arithmetic on them, all
 * checked against fixed values. A text that gives no colour is compared as "", so good and bad
 * texts share one table.
 */
#include "engine/base/color.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Color, ReadsHexadecimalTextsAndNames) {
  struct {
    const char *text, *color;  // "" for no colour
  } cases[] = {
      {"#f80", "#ff8800ff"},
      {"#F80c", "#ff8800cc"},
      {"#ff8800", "#ff8800ff"},
      {"#ff880080", "#ff880080"},
      {"red", "#ff0000ff"},
      {"Green", "#008000ff"},
      {"darkblue", "#0000a0ff"},
      {"yellow", "#ffff00ff"},
      {"", ""},
      {"#", ""},
      {"#ff", ""},
      {"#ff880", ""},
      {"#ff88001", ""},
      {"#ff88001122", ""},
      {"#gg8800", ""},
      {"#-f8800", ""},
      {"ff8800", ""},
      {" red", ""},
      {"#0x1", ""},
      {"# ff 80", ""},
  };
  for (auto& c : cases) {
    auto color = parseColor(c.text);
    EXPECT_EQ(color ? toText(*color) : "", c.color) << c.text;
  }
}

TEST(Color, BytesRoundToTheNearestStep) {
  // 0.5 * 255 is 127.5 and goes up to 128, 0.0019 * 255 is 0.48 and goes down to 0; -1 and 2 are
  // held to the ends of the range.
  EXPECT_EQ(toColor32({-1, 0.5f, 2, 0.0019f}), (Color32{0, 128, 255, 0}));
  for (int i = 0; i < 256; ++i) {
    Color32 color{uint8_t(i), 0, 0, uint8_t(255 - i)};
    EXPECT_EQ(toColor32(toColor(color)), color);
  }
}

TEST(Color, Arithmetic) {
  EXPECT_EQ(lerp(kBlack, kWhite, 0.5f), (Color{0.5f, 0.5f, 0.5f, 1}));
  EXPECT_EQ(lerp(kBlack, kWhite, 3), kWhite);
  // Unlike lerp, a difference is not held to 0..1, and alpha is subtracted too.
  EXPECT_EQ((Color{0.5f, 1, 0, 0.25f} - kWhite), (Color{-0.5f, 0, -1, -0.75f}));
}

}  // namespace
}  // namespace engine
