/*
 * Checks the conversion of values to bytes, two ways of reusing buffers, and small helpers for
 * texts, comparisons, extremes and time. The buffers outlive the calls that hand them out, so the
 * results depend on the order of the calls.
 */
#include "core/helpers/utility.h"

#include <gtest/gtest.h>

#include "core/helpers/bit_convert_extensions.h"
#include "core/helpers/buffer_rent_manager.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using Convert = BitConvertExtensions;

TEST(BitConvert, SharesOneArrayForEachLength) {
  const Bytes& one = Convert::GetBytes(1);
  EXPECT_EQ(one, (Bytes{1, 0, 0, 0}));
  // Writes the float into the same four bytes, so the reference taken above now shows 1.f instead
  // of the integer 1.
  EXPECT_EQ(&Convert::GetBytes(1.f), &one);
  EXPECT_EQ(one, (Bytes{0, 0, 0x80, 0x3F}));
  EXPECT_EQ(Convert::GetBytes(int16_t{-2}), (Bytes{0xFE, 0xFF}));
  EXPECT_EQ(Convert::GetBytes(true), (Bytes{1}));
  EXPECT_EQ(Convert::GetBytes(uint64_t{1} << 56), (Bytes{0, 0, 0, 0, 0, 0, 0, 1}));
}

TEST(BitConvert, RentsTheFirstArrayThatFits) {
  Convert::Return(Bytes(10, 7));
  Convert::Return(Bytes(100, 7));
  // The array of 10 is too short and is passed over, and the one of 100 comes back whole and
  // zeroed. Once both are taken, Rent makes a new array of the length asked for.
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
  // Without rows nothing replaces the starting value, the lowest float.
  EXPECT_EQ(Utility::GetMaxValue({}, 0), std::numeric_limits<float>::lowest());

  TestClock clock;
  time_zone::set("Asia/Shanghai");
  // Eight hours ahead of UTC, this is 1.9 seconds after the epoch, and the fraction is cut.
  DateTime local({1970, 1, 1, 8, 0, 1, 9000000}, DateKind::Local);
  EXPECT_EQ(Utility::TotalSeconds(local), 1);
}

}  // namespace
}  // namespace kvrn
