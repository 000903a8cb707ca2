/*
 * Checks the shared cache that lends promises by the kind of their value, and the helper that
 * joins several promises into one. A promise goes from Get through Resolve back to the cache, and
 * the next Get of its kind brings the same object in a fresh state. Returning it before it has
 * settled is an error.
 */
#include "resources/promise_cache_manager.h"

#include <gtest/gtest.h>

#include "engine/content/plain_assets.h"
#include "engine/render/textures/texture.h"

namespace kvrn {
namespace {

// An empty result means that nothing was thrown.
std::string errorOf(const std::function<void()>& body) {
  try {
    body();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST(PromiseCacheManager, GivesSettledPromisesAgainAsNew) {
  auto& promises = PromiseCacheManager::Instance();
  auto text = promises.Get<TextAsset>();
  EXPECT_EQ(errorOf([&] { promises.Return(text); }), "Reset CurState == Pending");
  // The refused promise hasn't entered the cache, so another one comes.
  EXPECT_NE(promises.Get<TextAsset>(), text);

  int heard = 0;
  // This listener must be dropped on return: the later Resolve of the reused promise leaves heard
  // at 1.
  text->OnPromiseEvent([&] { ++heard; });
  text->setName("mine");
  text->Resolve(make<TextAsset>());
  int32_t id = text->promiseId();
  promises.TryReturnPromise(text);
  EXPECT_EQ(promises.Get<TextAsset>(), text);
  EXPECT_EQ(text->state(), PromiseState::Pending);
  EXPECT_FALSE(text->value());
  EXPECT_EQ(text->name(), "");
  EXPECT_GT(text->promiseId(), id);
  text->Resolve(nullptr);
  EXPECT_EQ(heard, 1);
}

TEST(PromiseCacheManager, KnowsKindsExactly) {
  auto& promises = PromiseCacheManager::Instance();
  EXPECT_TRUE(promises.Get<Texture>());
  // Texture is a known kind, but the lookup doesn't accept its relative Texture2D.
  EXPECT_EQ(errorOf([&] { promises.Get<Texture2D>(); }), "UnSupport type: Texture2D");
  EXPECT_EQ(errorOf([&] { promises.TryReturnPromise(Promise::resolved()); }),
            "UnSupport type: Promise");
  auto text = promises.Get<TextAsset>();
  text->Resolve(nullptr);
  // The reference says plain Promise while the object is one for TextAsset, and this mismatch must
  // throw.
  EXPECT_NE(errorOf([&] { promises.Return(Ref<Promise>(text)); }), "");
  Ref<Promise> any = promises.Get();
  any->Resolve(1);
  promises.Return(any);
  EXPECT_EQ(promises.Get(), any);
}

TEST(PromiseUtilities, WaitsForAll) {
  std::vector<Ref<Promise>> promises;
  // Nothing to wait for counts as done at once.
  EXPECT_EQ(PromiseUtilities::WaitAll(promises)->state(), PromiseState::Resolved);
  for (int i = 0; i < 3; ++i) promises.push_back(make<Promise>());
  auto all = PromiseUtilities::WaitAll(promises);
  promises[1]->Resolve();
  // A rejected promise counts as finished: the joint one waits for the third and then resolves.
  promises[0]->Reject(std::runtime_error("lost"));
  EXPECT_EQ(all->state(), PromiseState::Pending);
  promises[2]->Resolve();
  EXPECT_EQ(all->state(), PromiseState::Resolved);
}

}  // namespace
}  // namespace kvrn
