/*
 * Checks pixel by pixel how a grey mask is coloured and how alpha is split off.
 */
#include "ui/manager/texture_utility.h"

#include <gtest/gtest.h>

namespace kvrn {
namespace {

TEST(TextureUtility, ColoursAMaskOfGreys) {
  EXPECT_EQ(CTextureUtility::AlphaBlend({255, 255, 255}, {0, 0, 0}, 128),
            (Color32{128, 128, 128, 128}));
  Bytes greys{0, 0, 0, 255, 255, 255, 255, 255, 204, 204, 204, 255};
  auto texture = make<Texture2D>(Picture{3, 1, PixelFormat::Argb32, greys});
  EXPECT_TRUE(CTextureUtility::DisturbCaptchaImage(*texture, 0x0000FF, 0xFF0000));
  // Alpha becomes 255 minus the grey, so 204 gives 51. The two colours mix in the same shares, 51
  // and 204.
  EXPECT_EQ(texture->picture().pixels, (Bytes{255, 0, 0, 255, 0, 0, 255, 0, 51, 0, 204, 51}));
  auto opaque = make<Texture2D>(1, 1, PixelFormat::Rgb24);
  // A format without alpha is refused.
  EXPECT_FALSE(CTextureUtility::DisturbCaptchaImage(*opaque, 0, 0));
}

TEST(TextureUtility, SplitsOffTheAlphaChannel) {
  Bytes colours{10, 20, 30, 40, 50, 60, 70, 80};
  auto texture = make<Texture2D>(Picture{2, 1, PixelFormat::Argb32, colours});
  auto alpha = CTextureUtility::SplitToRGBAndAlpha(*texture);
  EXPECT_EQ(alpha->format(), PixelFormat::Alpha8);
  EXPECT_EQ(alpha->picture().pixels, (Bytes{40, 80}));
  // The alpha moves out: the source keeps its colours with alpha 0.
  EXPECT_EQ(texture->picture().pixels, (Bytes{10, 20, 30, 0, 50, 60, 70, 0}));
}

}  // namespace
}  // namespace kvrn
