/*
 * Checks what the cache drops when it is full, when it is purged by age and when it is cleared,
 * and what it tells the remove action. The action is the tests' window into the cache: it notes
 * the dropped entries, and the order of the notes shows the order of use.
 */
#include "core/lru_cache.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_object.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using Texts = std::vector<std::string>;

struct LruCacheTest : testing::Test {
  using Cache = LRUCache<std::string, const char*>;
  // Joining a null value to the key would be undefined, so this action relies on the cache passing
  // over entries without a value.
  Cache::RemoveAction notes() {
    return [this](auto& key, auto* value) { dropped.push_back(key + value); };
  }
  TestClock clock;
  Texts dropped;
};

TEST_F(LruCacheTest, DropsWhatWasUnusedForLongest) {
  for (bool refresh : {true, false}) {
    Cache cache(2, notes(), 0, 0, 0, refresh);
    cache.Add("a", "1");
    cache.Add("b", "2");
    // With refresh, this lookup makes "a" the younger entry, and "c" pushes out "b". Without it,
    // the order of adding decides and "a" goes.
    EXPECT_STREQ(cache.TryGetValue("a").value(), "1");
    cache.Add("c", "3");
    EXPECT_EQ(std::exchange(dropped, {}), (Texts{refresh ? "b2" : "a1"}));
    EXPECT_TRUE(cache.IsFull());

    // Adding a present key makes it the youngest in both modes, so "d" pushes out "c". The
    // replaced value isn't reported.
    cache.Add(refresh ? "a" : "b", "4");
    cache.Add("d", "5");
    EXPECT_EQ(std::exchange(dropped, {}), (Texts{"c3"}));
    cache.Add("e", nullptr);
    cache.Clear();
    EXPECT_EQ(std::exchange(dropped, {}).size(), 2u);  // one entry had no value
    EXPECT_EQ(cache.Count(), 0);
    EXPECT_FALSE(cache.TryGetValue("a"));
  }
}

TEST_F(LruCacheTest, TheRemoveActionMayUseTheCacheAndFail) {
  bool fails = true;
  Cache cache(2, [&](auto&, auto*) {
    if (fails) throw std::runtime_error("kept");
    if (dropped.empty()) {
      dropped.push_back("first");
      cache.Clear();
      cache.Add("d", "4");
      cache.Add("c", "5");
    }
  });
  cache.Add("a", "1");
  cache.Add("b", "2");
  // When the action throws, the entry about to go stays and the new one isn't added.
  EXPECT_THROW(cache.Add("c", "3"), std::runtime_error);
  EXPECT_STREQ(cache.TryGetValue("a").value(), "1");
  fails = false;
  // Here the action clears the cache and adds "d" and "c" while the outer Add is still under way.
  // That Add must then replace the inner "5" with "3" instead of adding a second "c", which leaves
  // two entries.
  cache.Add("c", "3");
  EXPECT_EQ(cache.Count(), 2);
  EXPECT_STREQ(cache.TryGetValue("c").value(), "3");
  cache.Clear();
  EXPECT_EQ(cache.Count(), 0);
}

TEST_F(LruCacheTest, TellsOfObjectsThatWereDestroyedMeanwhile) {
  std::vector<int> told;
  LRUCache<int, Ref<SceneObject>> cache(1, [&](int key, auto&) { told.push_back(key); });
  auto* object = SceneObject::create();
  cache.Add(1, object);
  // A reference to a destroyed object differs from one that was null from the start: key 1 is
  // reported, key 2 isn't.
  destroyNow(object);
  cache.Add(2, nullptr);
  cache.Clear();
  EXPECT_EQ(told, std::vector<int>{1});
}

TEST_F(LruCacheTest, AgeEndsAtTheFirstYoungEntry) {
  Cache cache(5, notes(), 1);
  cache.Add("old", "1");
  cache.Add("older", "2");
  clock.pass(3000);
  cache.Add("young", "3");
  clock.pass(1000);
  // This entry came in together with "old", yet the lookup just before Purge saves it.
  cache.TryGetValue("older");
  cache.Purge();
  EXPECT_EQ(dropped, (Texts{"old1"}));
}

}  // namespace
}  // namespace kvrn
