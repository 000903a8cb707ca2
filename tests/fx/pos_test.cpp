/*
 * Covers the text, length, hash and arithmetic of a pair of whole numbers.
 */
#include "fx/pos.h"

#include <gtest/gtest.h>

namespace kvrn {
namespace {

TEST(Pos, CountsInWholeSteps) {
  CPos pos{3, -4};
  EXPECT_EQ(pos.ToString(), "3,-4");
  EXPECT_EQ(pos.Magnitude(), 5);
  EXPECT_EQ(pos.GetHashCode(), 3 ^ -4);
  EXPECT_EQ((CPos::Distance({1, 1}, {4, 5})), 5);
  EXPECT_EQ((pos - CPos{1, 1}), (CPos{2, -5}));
  // The sum wraps around, where plain signed addition would be undefined.
  EXPECT_EQ((CPos{INT32_MAX, 0} + CPos{1, 0}), (CPos{INT32_MIN, 0}));
}

}  // namespace
}  // namespace kvrn
