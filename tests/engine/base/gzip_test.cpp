/*
 * Packs and unpacks data in memory and checks that damaged or overlong input throws instead of
 * giving a partial result. The gzip and zlib formats have separate functions, and neither accepts
 * the other's data.
 */
#include "engine/base/gzip.h"

#include <gtest/gtest.h>
#include <zlib.h>

using namespace engine;

namespace {

TEST(Gzip, UnpacksWhatItPacked) {
  for (const std::string& text : {std::string(), std::string("abc"), std::string(200000, 'q')}) {
    Bytes packed = gzip(text);
    EXPECT_EQ(packed[0], 0x1f);
    EXPECT_EQ(ByteView(gunzip(packed)).text(), text);
  }
}

TEST(Gzip, RefusesDamagedAndOverlongInput) {
  Bytes packed = gzip(std::string(200000, 'q'));
  // The limit is inclusive: exactly 200000 bytes pass, one less does not.
  EXPECT_EQ(gunzip(packed, 200000).size(), 200000u);
  EXPECT_THROW(gunzip(packed, 199999), std::runtime_error);
  EXPECT_THROW(gunzip({packed.data(), packed.size() - 1}), std::runtime_error);
  EXPECT_THROW(gunzip("not packed"), std::runtime_error);
  EXPECT_THROW(gunzip(""), std::runtime_error);
  // Gzip ends with four bytes of check sum and four of length, so this is the last byte of the
  // sum.
  packed[packed.size() - 5] ^= 1;  // the check sum
  EXPECT_THROW(gunzip(packed), std::runtime_error);
}

TEST(Gzip, UnpacksZlib) {
  Bytes packed(100);
  uLongf size = packed.size();
  compress(packed.data(), &size, reinterpret_cast<const uint8_t*>("hello"), 5);
  // compress has put the length it used into size, which held the room available before.
  packed.resize(size);
  EXPECT_EQ(ByteView(unpackZlib(packed)).text(), "hello");
  EXPECT_THROW(gunzip(packed), std::runtime_error);
  EXPECT_THROW(unpackZlib(gzip("hello")), std::runtime_error);
}

}  // namespace
