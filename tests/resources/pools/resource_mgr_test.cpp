/*
 * Checks a pool that copies the object a finished load carries and keeps returned copies for
 * later, and that also has unused assets released from time to time. How many copies stay is set
 * by name in s_MaxPoolSize; in the test without an entry a returned copy is destroyed. Idle copies
 * hang inactive under the object "ResourcePool", so they don't count among the scene's roots.
 * GameMain has to be alive for the pool to take objects back.
 */
#include "resources/pools/resource_mgr.h"

#include <gtest/gtest.h>

#include "app/game_main.h"
#include "core/performance_mgr.h"
#include "core/time/coroutine_starter.h"
#include "core/time/tick_mgr.h"
#include "engine/content/bundle.h"
#include "engine/object/asset.h"
#include "engine/scene/scene.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// Ready from the start. The name passed to the base is the key under which the tests set
// s_MaxPoolSize.
struct CardLoad : WaitForResourceLoad {
  static void describe(Class<CardLoad>& c) { c.name("CardLoad").base<WaitForResourceLoad>(); }
  CardLoad() : WaitForResourceLoad("card") {}
  bool IsReady() override { return true; }
};

struct ResourceMgrTest : testing::Test {
  ResourceMgrTest() {
    SceneObject::create("Main")->add<GameMain>();
    SceneObject::create()->add<CoroutineStarter>();
    request->Resource = SceneObject::createTemplate("Card");
  }
  // Of copies of the card in the scene.
  int cards() {
    int count = 0;
    for (SceneObject* object : Scene::allRoots()) count += object->name() == "Card(Clone)";
    return count;
  }

  TestClock clock;
  CapturedLog log;
  CResourceMgr& pool = CResourceMgr::Inst();
  Ref<CardLoad> request = make<CardLoad>();
};

TEST_F(ResourceMgrTest, KeepsAsManyAsItMay) {
  Ref<SceneObject> first = pool.Instantiate(*request, true, 5);
  clock.step(0.1);
  EXPECT_EQ(cards(), 1);
  pool.Destroy(first);
  clock.step(0.1);
  EXPECT_FALSE(first);

  // A limit of 2 keeps the first two returned and destroys the third. The latest kept, cards[1],
  // is given out first.
  CResourceMgr::s_MaxPoolSize["card"] = 2;
  // Hides the method cards() for the rest of the test.
  Ref<SceneObject> cards[3];
  for (auto& card : cards) card = pool.Instantiate(*request, false);
  for (auto& card : cards) pool.Destroy(card);
  clock.step(0.1);
  EXPECT_FALSE(cards[2]);
  EXPECT_EQ(cards[1]->transform().parent()->object().name(), "ResourcePool");
  EXPECT_FALSE(cards[1]->isActive());
  EXPECT_EQ(pool.Instantiate(*request, true, 5), cards[1]);
  EXPECT_TRUE(cards[1]->activeSelf());
  EXPECT_EQ(cards[1]->transform().localPosition(), Vec3(0));

  // Given back twice, it goes, and nobody gets it.
  pool.Destroy(cards[0]);
  EXPECT_NE(pool.Instantiate(*request, true), cards[0]);

  // Neither an asset that is no scene object nor a missing one can be copied; both give null.
  request->Resource = make<Asset>();
  EXPECT_FALSE(pool.Instantiate(*request, true));
  request->Resource = nullptr;
  EXPECT_FALSE(pool.Instantiate(*request, true));
}

TEST_F(ResourceMgrTest, MakesABatchForLater) {
  CResourceMgr::s_MaxPoolSize["card"] = 100;
  // With 50 asked for and 100 allowed, 31 end up under the pool's root.
  Ref<SceneObject> first = pool.Instantiate(*request, true, 50);
  Transform* root = &findObject("ResourcePool")->transform();
  EXPECT_EQ(root->childCount(), 31);
  EXPECT_EQ(root->child(0)->name(), first->name());
}

TEST_F(ResourceMgrTest, LeavesObjectsAloneOnceTheApplicationHasEnded) {
  Ref<SceneObject> card = pool.Instantiate(*request, true);
  destroyNow(&GameMain::Inst->object());
  pool.Destroy(card);
  clock.step(0.1);
  EXPECT_TRUE(card);
}

TEST_F(ResourceMgrTest, LooksForUnusedAssetsNowAndThen) {
  auto releases = [&, before = 0]() mutable {
    clock.step(0.1, 3);
    // Both operands read the same counter, so their order doesn't matter; the result is the
    // releases since the last call.
    return unusedAssetReleases() - std::exchange(before, unusedAssetReleases());
  };
  // Drops what was counted before.
  releases();
  const struct {
    uint32_t wait;  // seconds
    bool force;
    int releases;
  } cases[] = {{31, false, 1}, {10, false, 0}, {21, false, 1}, {1, true, 1}, {29, false, 0}};
  // Waits add up: after the release at 31 seconds, 10 bring none, and 21 more make 31 and bring
  // one. With force a single second is enough.
  for (auto& test : cases) {
    CTickMgr::OnTick(test.wait * 1000);
    pool.UnloadUnusedResource(test.force);
    EXPECT_EQ(releases(), test.releases) << test.wait;
  }
  pool.UnloadUnusedAssets();
  EXPECT_EQ(releases(), 1);
}

}  // namespace
}  // namespace kvrn
