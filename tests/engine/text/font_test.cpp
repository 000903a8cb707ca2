#include "engine/text/font.h"

#include <gtest/gtest.h>

#include "support/fonts.h"

namespace engine {
namespace {

TEST(FontFile, OfACollectionOneFaceCanBeNamed) {
  const std::string path = "/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc";
  auto widthOf = [&](const char* word) { return openFontFile(path, word)->advance('i', Normal); };
  EXPECT_NE(widthOf("Mono"), widthOf(""));
  EXPECT_EQ(widthOf("None"), widthOf(""));
}

TEST(FontTest, LettersAreDrawnAnewForAnotherRegion) {
  const Ref<Font> font = loadRealFont();
  font->request("\u4e2d", 20);
  int rebuilt = 0;
  Font::textureRebuilt.add([&](Font* changed) { rebuilt += changed == font; });
  Font::setRegion("SC");
  EXPECT_EQ(rebuilt, 0);
  Font::setRegion("TC");
  EXPECT_EQ(rebuilt, 1);
  EXPECT_GT(font->glyph(U'\u4e2d', 20).uv.width, 0);
}

}  // namespace
}  // namespace engine
