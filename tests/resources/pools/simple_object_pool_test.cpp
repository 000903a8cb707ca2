/*
 * Checks that the pool makes an object only when none is idle, resets objects on their return and
 * refuses those whose reset throws.
 */
#include "resources/pools/simple_object_pool.h"

#include <gtest/gtest.h>

#include "engine/frame/promise.h"

namespace kvrn {
namespace {

using namespace engine;

TEST(SimpleObjectPool, ReusesResetObjects) {
  struct Item {
    void ResetObject() { value = 0; }
    int value = 0;
  };
  int made = 0;
  SimpleObjectPool<std::unique_ptr<Item>> pool([&] { return ++made, std::make_unique<Item>(); });
  // Three of the four Gets below are served from these, so only one more is made.
  pool.WarmUp(3);
  std::vector<std::unique_ptr<Item>> taken;
  for (int i = 0; i < 4; ++i) taken.push_back(pool.Get());
  EXPECT_EQ(made, 4);
  taken[0]->value = 5;
  pool.Return(std::move(taken[0]));
  EXPECT_EQ(pool.Get()->value, 0);
  EXPECT_EQ(made, 4);
  EXPECT_THROW(SimpleObjectPool<std::unique_ptr<Item>>(nullptr), std::invalid_argument);
}

TEST(SimpleObjectPool, LeavesOutWhatCantBeReset) {
  SimpleObjectPool<Ref<Promise>> pool([] { return make<Promise>(); },
                                      [](Ref<Promise>& promise) { promise->Reset(); });
  Ref<Promise> promise = pool.Get();
  // A pending promise can't be reset, so Return throws and doesn't keep it. Once resolved it is
  // accepted and comes back pending.
  EXPECT_ANY_THROW(pool.Return(promise));
  EXPECT_NE(pool.Get(), promise);
  promise->Resolve();
  pool.Return(promise);
  EXPECT_EQ(pool.Get(), promise);
  EXPECT_EQ(promise->state(), PromiseState::Pending);
}

}  // namespace
}  // namespace kvrn
