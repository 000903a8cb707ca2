/*
 * Checks how fonts pick a face from a collection file and how they keep drawn letters in a
 * texture. A test requests letters at a size first and then reads a glyph back, whose uv says
 * where and how large it was drawn. The texture version and the rebuilt signal show whether
 * letters had to be drawn anew.
 */
#include "engine/text/font.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "engine/render/textures/texture.h"
#include "support/fonts.h"
#include "support/test_clock.h"

namespace engine {
namespace {

TEST(FontFile, OfACollectionOneFaceCanBeNamed) {
  const std::string path = "/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc";
  // The width of an "i" tells the faces apart. A name that isn't found gives the same face as an
  // empty one.
  auto widthOf = [&](const char* word) { return openFontFile(path, word)->advance('i', Normal); };
  EXPECT_NE(widthOf("Mono"), widthOf(""));
  EXPECT_EQ(widthOf("None"), widthOf(""));
}

TEST(FontTest, LettersAreDrawnAnewForAnotherRegion) {
  const Ref<Font> font = loadRealFont();
  font->request("\u4e2d", 20);
  int rebuilt = 0;
  // The signal is static and shared by all fonts, so the count takes this font alone.
  Font::textureRebuilt.add([&](Font* changed) { rebuilt += changed == font; });
  Font::setRegion("SC");
  EXPECT_EQ(rebuilt, 0);
  Font::setRegion("TC");
  EXPECT_EQ(rebuilt, 1);
  EXPECT_GT(font->glyph(U'\u4e2d', 20).uv.width, 0);
}

// Else a text of many large letters would be drawn anew in each frame, as long as it is seen.
TEST(FontTest, WhatDoesNotFitIsDrawnSmaller) {
  TestClock clock;
  const Ref<Font> font = makeFixedFont();
  std::string text;
  for (char32_t letter = 0x4E00; letter < 0x4E00 + 2000; ++letter) appendCharacter(text, letter);
  // The repeated requests let the font settle on a size that fits; the one after them must not
  // change the texture again.
  for (int i = 0; i < 4; ++i) font->request(text, 256);
  const int version = font->textureVersion();
  font->request(text, 256);
  EXPECT_EQ(font->textureVersion(), version);
  const auto drawnWidth = [&] {
    const Glyph letter = font->glyph(0x4E00, 256);
    // The box keeps the size asked for, so the layout doesn't shift. Only the pixels drawn, uv
    // width times texture width, become fewer.
    EXPECT_EQ(letter.box.width, 256);
    return letter.uv.width * font->texture()->width();
  };
  EXPECT_LT(drawnWidth(), 256);
  // The text has gone.
  for (int i = 0; i < 4; ++i) {
    // Time passes while another text is requested, so the large letters give up their room and can
    // be drawn in full size again.
    clock.pass(60);
    font->request("a", 20);
  }
  EXPECT_EQ(drawnWidth(), 256);
}

}  // namespace
}  // namespace engine
