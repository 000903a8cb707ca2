/*
 * Checks a pool that loads an asset once, keeps one template of it under an inactive root and
 * gives out copies. CreateObjectAsync hands over a promise, and ReleaseObject takes back either an
 * instance or, with null, a request that is given up. The tests compare held() with templates(),
 * since the bundle's reference and the template have to come and go together. Hooks in Spark let a
 * test step in while an effect is created or disabled.
 */
#include "resources/pools/object_pool_manager.h"

#include "core/time/coroutine_starter.h"
#include "effects_fixture.h"

namespace kvrn {
namespace {

struct ObjectPoolManagerTest : EffectBundles {
  ObjectPoolManagerTest() {
    packEffects(4);
    SceneObject::create()->add<CoroutineStarter>();
  }
  Ref<SceneObject> create(int effect, const Value& owner = "me") {
    return wait(pool->CreateObjectAsync(path(effect), owner));
  }
  // Templates are the direct children of ObjectRoot, whereas the copies given out are not counted.
  int templates() { return pool->ObjectRoot()->transform().childCount(); }

  ObjectPoolManager* pool = ObjectPoolManager::Instance();
};

TEST_F(ObjectPoolManagerTest, HoldsAnAssetOnceForAllInstances) {
  // Both ask before it is there.
  auto first = pool->CreateObjectAsync(path(0), "me"), second = pool->CreateObjectAsync(path(0), 2);
  Ref<SceneObject> a = wait(first), b = wait(second);
  EXPECT_TRUE(a && b && a != b);
  EXPECT_EQ(create(0, "other")->name(), path(0) + "(Clone)");
  EXPECT_EQ(held(0), 1);
  EXPECT_EQ(templates(), 1);
  EXPECT_FALSE(pool->ObjectRoot()->isActive());

  pool->ReleaseObject(path(0), a, "me");
  EXPECT_FALSE(a->isActive());
  // An idle instance is there at once: the value is read with no frame in between.
  EXPECT_EQ(pool->CreateObjectAsync(path(0), "me")->value().object(), a.get());
  pool->ReleaseObject("fx/unknown.prefab", a, "me");
  EXPECT_TRUE(a->isActive());

  EXPECT_FALSE(pool->CreateObjectAsync("", "me"));
  log.expect("[ObjectPoolManager] CreateObjectAsync Error prefabPath is nil ,owner = me");
  pool->ReleaseObject("", a, "me");
  log.expect("[ObjectPoolManager] ReleaseObject Error prefabPath is nil ,owner = me");

  // Takes instances that are still out as well, for neither a nor b has been returned by now.
  pool->CleanAll();
  step(1);
  EXPECT_FALSE(a || b);
  EXPECT_EQ(templates(), 0);
  EXPECT_EQ(held(0), 0);
}

TEST_F(ObjectPoolManagerTest, AbandonedRequestsLeaveNothing) {
  auto created = pool->CreateObjectAsync(path(0), "me");
  // Null gives up the request before its load ends, so the promise is rejected and no reference
  // remains.
  pool->ReleaseObject(path(0), nullptr, "me");
  step();
  EXPECT_EQ(created->state(), PromiseState::Rejected);
  EXPECT_EQ(held(0), 0);

  // One of two, while the other's instance is out: its template stays the only one.
  Ref<SceneObject> a = create(0);
  pool->ReleaseObject(path(0), nullptr, "other");
  EXPECT_EQ(held(0), 1);
  Ref<SceneObject> b = create(0);
  EXPECT_EQ(templates(), 1);

  pool->ReleaseObject(path(0), a, "me");
  pool->ReleaseObject(path(0), b, "me");
  // With a and b returned, no instance is out, and the template may go along with its bundle.
  pool->ReleaseObject(path(0), nullptr, "me");
  step(1);
  EXPECT_EQ(templates(), 0);
  EXPECT_EQ(held(0), 0);

  // A failed one holds its asset until it is abandoned.
  created = pool->CreateObjectAsync("fx/none.prefab", "me");
  step();
  EXPECT_EQ(created->state(), PromiseState::Rejected);
  pool->ReleaseObject("fx/none.prefab", nullptr, "me");
  EXPECT_TRUE(ResourceManager::Instance()->GetReferenceDict().empty());
}

// As a window does that closes.
TEST_F(ObjectPoolManagerTest, LoadsAnewWhatItsOwnerHasGivenBack) {
  create(0);
  // The pool's reference was taken for "me", so it goes with the rest of that owner's. The old
  // template must not serve "other": the bundle is held anew, and there is still one template.
  ResourceManager::Instance()->DestroyOrCancelAllAsset("me");
  EXPECT_EQ(held(0), 0);
  EXPECT_TRUE(create(0, "other"));
  EXPECT_EQ(held(0), 1);
  EXPECT_EQ(templates(), 1);
}

TEST_F(ObjectPoolManagerTest, DropsUnusedTemplatesWhenThereAreMany) {
  // Four templates exceed the limit of 2, but only unused ones may go. Releasing 1 leaves 3;
  // releasing 0 and 2 leaves 2, as effect 2 is dropped and 0 stays idle. Cleaning the unused ones
  // leaves just that of effect 3, which is out.
  ObjectPoolManager::OBJECT_POOL_LIMIT_COUNT = 2;
  std::vector<Ref<SceneObject>> effects;
  for (int i = 0; i < 4; ++i) effects.push_back(create(i));
  pool->ReleaseObject(path(1), effects[1], "me");
  step(10);
  EXPECT_FALSE(effects[1]);
  EXPECT_EQ(templates(), 3) << "it waits for the next one";
  pool->ReleaseObject(path(0), effects[0], "me");
  pool->ReleaseObject(path(2), effects[2], "me");
  step(10);
  EXPECT_TRUE(effects[0] && effects[3]);
  EXPECT_FALSE(effects[2]) << "the latest first";
  EXPECT_EQ(held(2), 0);

  pool->CleanAllUnUsedObject();
  step(1);
  EXPECT_FALSE(effects[0]);
  EXPECT_EQ(templates(), 1);
}

TEST_F(ObjectPoolManagerTest, SurvivesTheHooksOfAnEffect) {
  const std::function<void(Spark&)> hooks[] = {
      [&](Spark& spark) { destroyNow(&spark.object()); },
      [&](Spark&) { pool->CleanAll(); },
      [&](Spark&) { pool->CleanAllUnUsedObject(); },
  };
  for (auto& hook : hooks) {
    // Without this an idle copy from the round before could be given out, and no creation would
    // set off the hook.
    pool->CleanAll();
    Spark::created = hook;
    // The hook is emptied as it runs, so this request brings nothing but the next one works.
    EXPECT_FALSE(create(0));
    Ref<SceneObject> effect = create(0);
    ASSERT_TRUE(effect);
    Spark::disabled = hook;
    pool->ReleaseObject(path(0), effect, "me");
    step(1);
    EXPECT_TRUE(create(0));
  }
}

}  // namespace
}  // namespace kvrn
