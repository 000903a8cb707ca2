#include "core/util/utility.h"

#include <gtest/gtest.h>

#include "core/util/bit_convert_extensions.h"
#include "core/util/buffer_rent_manager.h"
#include "core/util/texture_utility.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using Convert = BitConvertExtensions;

TEST(BitConvert, SharesOneArrayForEachLength) {
  const Bytes& one = Convert::GetBytes(1);
  EXPECT_EQ(one, (Bytes{1, 0, 0, 0}));
  EXPECT_EQ(&Convert::GetBytes(1.f), &one);
  EXPECT_EQ(one, (Bytes{0, 0, 0x80, 0x3F}));
  EXPECT_EQ(Convert::GetBytes(int16_t{-2}), (Bytes{0xFE, 0xFF}));
  EXPECT_EQ(Convert::GetBytes(true), (Bytes{1}));
  EXPECT_EQ(Convert::GetBytes(uint64_t{1} << 56), (Bytes{0, 0, 0, 0, 0, 0, 0, 1}));
}

TEST(BitConvert, RentsTheFirstArrayThatFits) {
  Convert::Return(Bytes(10, 7));
  Convert::Return(Bytes(100, 7));
  EXPECT_EQ(Convert::Rent(50), Bytes(100));
  EXPECT_EQ(Convert::Rent(5), Bytes(10));
  EXPECT_EQ(Convert::Rent(5), Bytes(5));
  EXPECT_TRUE(Convert::Rent(0).empty());
}

TEST(BufferRent, GivesTheSameBufferUntilItIsDisposedOf) {
  auto& buffers = BufferRentManager::Instance();
  buffers.Rent()[5] = 1;
  EXPECT_EQ(buffers.Rent()[5], 1);
  buffers.DisposeBuffer();
  EXPECT_EQ(buffers.Rent().size(), 4u << 20);
  EXPECT_EQ(buffers.Rent()[5], 0);
}

TEST(TextureUtility, ColoursAMaskOfGreys) {
  EXPECT_EQ(CTextureUtility::AlphaBlend({255, 255, 255}, {0, 0, 0}, 128),
            (Color32{128, 128, 128, 128}));
  Bytes greys{0, 0, 0, 255, 255, 255, 255, 255, 204, 204, 204, 255};
  auto texture = make<Texture2D>(Picture{3, 1, PixelFormat::Argb32, greys});
  EXPECT_TRUE(CTextureUtility::DisturbCaptchaImage(*texture, 0x0000FF, 0xFF0000));
  EXPECT_EQ(texture->picture().pixels, (Bytes{255, 0, 0, 255, 0, 0, 255, 0, 51, 0, 204, 51}));
  auto opaque = make<Texture2D>(1, 1, PixelFormat::Rgb24);
  EXPECT_FALSE(CTextureUtility::DisturbCaptchaImage(*opaque, 0, 0));
}

TEST(TextureUtility, SplitsOffTheAlphaChannel) {
  Bytes colours{10, 20, 30, 40, 50, 60, 70, 80};
  auto texture = make<Texture2D>(Picture{2, 1, PixelFormat::Argb32, colours});
  auto alpha = CTextureUtility::SplitToRGBAndAlpha(*texture);
  EXPECT_EQ(alpha->format(), PixelFormat::Alpha8);
  EXPECT_EQ(alpha->picture().pixels, (Bytes{40, 80}));
  EXPECT_EQ(texture->picture().pixels, (Bytes{10, 20, 30, 0, 50, 60, 70, 0}));
}

TEST(Utility, SmallHelpers) {
  EXPECT_EQ(Utility::INTSTRING("RIFF"), 0x52494646);
  EXPECT_THROW(Utility::INTSTRING("abc"), std::out_of_range);
  EXPECT_EQ(Utility::GetLower("Fx_ÄB"), "fx_äb");
  EXPECT_TRUE(Utility::Equals(1, 2, 1.0000005f, 2));
  EXPECT_FALSE(Utility::Equals(1, 2, 3, 1, 2, 3.1f));
  EXPECT_FALSE(Utility::Equals(Bounds{Vec3(0), Vec3(1)}, Bounds{Vec3(0), Vec3(2)}));
  EXPECT_EQ(Utility::GetMinValue({{1, 2, 3}, {4, 0, 9}}, 1), 0);
  EXPECT_EQ(Utility::GetMaxValue({{1, 2, 3}, {4, 0, 9}}, 2), 9);
  EXPECT_THROW(Utility::GetMaxValue({{1, 2, 3}}, 3), std::out_of_range);
  EXPECT_EQ(Utility::GetMaxValue({}, 0), std::numeric_limits<float>::lowest());

  TestClock clock;
  time_zone::set("Asia/Shanghai");
  DateTime local({1970, 1, 1, 8, 0, 1, 9000000}, DateKind::Local);
  EXPECT_EQ(Utility::TotalSeconds(local), 1);
}

}  // namespace
}  // namespace kvrn
