/*
 * Checks that a ReadOnlyDictionary refuses writes through itself yet shows later changes to the
 * map it was built on.
 */
#include "core/helpers/containers.h"

#include <gtest/gtest.h>

namespace kvrn {
namespace {

TEST(ReadOnlyDictionary, ShowsAMapAndKeepsIt) {
  std::map<int, std::string> map{{1, "one"}};
  ReadOnlyDictionary view(map);
  EXPECT_THROW(view.Set(1, "two"), std::logic_error);
  EXPECT_THROW(view.Clear(), std::logic_error);
  map[2] = "two";
  EXPECT_EQ(view.Count(), 2);
  EXPECT_EQ(view[1], "one");
  EXPECT_EQ(view.TryGetValue(3), nullptr);
  EXPECT_TRUE(view.Contains({2, "two"}));
  EXPECT_FALSE(view.Contains({2, "one"}) || view.Contains({3, ""}));
  EXPECT_EQ(view.Keys(), (std::vector{1, 2}));
  EXPECT_EQ(view.Values(), (std::vector<std::string>{"one", "two"}));
  std::vector<Pair<int, std::string>> copy(3);
  // Copying starts at index 1, so the two entries fill slots 1 and 2; from index 2 just one would
  // fit.
  view.CopyTo(copy, 1);
  EXPECT_EQ(copy[2].second, "two");
  EXPECT_THROW(view.CopyTo(copy, 2), std::out_of_range);
}

}  // namespace
}  // namespace kvrn
