/*
 * Checks which effects the pool keeps for another spawn and which it destroys, and counts through
 * held() how many references to their bundles remain. The script table read by InitializePoolData
 * has effect 0 kept, while effect 1 is destroyed on its return unless a test adds it with
 * AddPoolSet. An effect, its owner and the bundle's references are followed separately, because
 * each can end before the others. Where destruction is expected, a test steps the clock before it
 * looks.
 */
#include "resources/pools/effect_pool_manager.h"

#include "core/script/lua_host_manager.h"
#include "effects_fixture.h"
#include "engine/canvas/canvas.h"
#include "fx/effect_mgr.h"

namespace kvrn {
namespace {

struct EffectPoolTest : EffectBundles {
  EffectPoolTest() {
    packEffects(2);
    // The table has to exist before InitializePoolData reads it. Beside two paths it holds a
    // number and an empty table, so entries without an Fxpath must do no harm.
    LuaHostManager::CreateLuaEnv()->run(R"(
        GameSetting_ResPreLoad = {
          {Fxpath = 'fx/0.prefab'}, 5, {}, {Fxpath = 'fx/ui/prefab/daojishi.prefab'}})",
                                        "test");
    pool->InitializePoolData();
  }
  ~EffectPoolTest() override { LuaHostManager::DisposeLuaEnv(); }

  // Null when the promise brings nothing. Each call steps eight frames, so work that waits for a
  // frame goes on meanwhile.
  Ref<SceneObject> spawn(int effect, const Value& owner = "me") {
    return wait(pool->New_SpawnEffect(path(effect), owner));
  }

  EffectPoolManager* pool = EffectPoolManager::Instance();
};

TEST_F(EffectPoolTest, KeepsWhatTheScriptsName) {
  EXPECT_TRUE(pool->CanCache(path(0)));
  EXPECT_FALSE(pool->CanCache(path(1)));
  // Listed in the table as well, yet the pool refuses it.
  EXPECT_FALSE(pool->CanCache("fx/ui/prefab/daojishi.prefab"));

  Ref<SceneObject> effect = spawn(0);
  effect->get<Canvas>()->setEnabled(false);
  pool->New_DespawnEffect(effect, "me");
  pool->New_DespawnEffect(effect, "me");  // once more does nothing
  EXPECT_FALSE(effect->isActive());
  EXPECT_EQ(effect->transform().parent(), &CEffectMgr::Inst()->WorldFxRoot()->transform());
  EXPECT_TRUE(effect->get<Canvas>()->enabled());
  // The idle effect still holds its bundle once; the spawn that reuses it brings the count to 2.
  EXPECT_EQ(held(0), 1);

  EXPECT_EQ(spawn(0), effect);
  EXPECT_TRUE(effect->isActive());
  EXPECT_EQ(held(0), 2);
  EXPECT_NE(spawn(0), effect);
}

TEST_F(EffectPoolTest, DestroysTheOthers) {
  Ref<SceneObject> effect = spawn(1);
  // Returned without the owner it was spawned for, the effect keeps its reference. Only the return
  // under "me" lets go of it.
  pool->New_DespawnEffect(effect, nullptr);
  EXPECT_EQ(held(1), 1);
  pool->New_DespawnEffect(effect, "me");
  step(1);
  EXPECT_FALSE(effect);
  EXPECT_EQ(held(1), 0);

  Ref<SceneObject> other = SceneObject::create("Chair");
  pool->New_DespawnEffect(other, "me");
  log.expect("New_DespawnEffect not found fxPath, instance: Chair");
  EXPECT_FALSE(isDoomed(other));

  // The blacklist beats the script table: otherwise effect 0 would stay idle and hold its bundle
  // once.
  pool->AddLruBlackList(path(0));
  effect = spawn(0);
  pool->New_DespawnEffect(effect, "me");
  EXPECT_EQ(held(0), 0);
}

// Nobody else would ever give it back.
TEST_F(EffectPoolTest, DestroysTheEffectOfADestroyedOwner) {
  for (int i : {0, 1}) {
    Ref<SceneObject> object = SceneObject::create();
    // Taken while the object lives, so that the return can name an owner that is gone. Effect 0
    // could be cached, yet it goes like effect 1.
    const Value owner = object;
    Ref<SceneObject> effect = spawn(i, owner);
    destroyNow(object);
    pool->New_DespawnEffect(effect, owner);
    step(1);
    EXPECT_FALSE(effect);
    EXPECT_EQ(held(i), 0);
  }
  pool->ClearPoolEffect();
}

// A window closes and opens again. What is left of its old effects doesn't touch the new ones.
TEST_F(EffectPoolTest, GivesNothingBackTwice) {
  Ref<SceneObject> idle = spawn(0), used = spawn(0);
  pool->New_DespawnEffect(idle, "me");
  // Gives back the references of "me" while one effect is idle and one in use. Neither may later
  // take the reference of the third, which has the same owner, so held(0) ends at 1.
  ResourceManager::Instance()->DestroyOrCancelAllAsset("me");
  Ref<SceneObject> effect = spawn(0);
  EXPECT_NE(effect, idle);
  pool->New_DespawnEffect(used, "me");
  pool->ClearPoolEffect();
  step(1);
  EXPECT_FALSE(idle || used);
  EXPECT_TRUE(effect);
  EXPECT_EQ(held(0), 1);
}

// However often its effects were shown, and for whom, a bundle is free to close after the last one.
TEST_F(EffectPoolTest, HoldsNothingWithoutEffects) {
  Ref<SceneObject> used = spawn(0);
  // Five rounds with changing owners must not pile up references: the count stays within 3, and
  // clearing leaves the 1 of the effect still in use.
  for (const char* owner : {"a", "a", "b", "a", "b"}) {
    pool->New_DespawnEffect(spawn(0, owner), owner);
    EXPECT_LE(held(0), 3);
  }
  pool->ClearPoolEffect();
  EXPECT_EQ(held(0), 1);
  pool->New_DespawnEffect(used, "me");
  EXPECT_EQ(spawn(0, "a"), used);
  EXPECT_EQ(held(0), 2);

  // It goes with what it was on; its owner gives back his own.
  destroyNow(used);
  ResourceManager::Instance()->DestroyOrCancelAsset(path(0), "a");
  // Another spawn gives the pool a turn after the destruction; the count is read only then.
  spawn(1);
  EXPECT_EQ(held(0), 0);
}

// A window closes and opens again, while somebody else shows the same effect.
TEST_F(EffectPoolTest, LeavesNewerEffectsTheirAsset) {
  Ref<SceneObject> other = spawn(0, "other"), a = spawn(0), b = spawn(0);
  pool->New_DespawnEffect(a, "me");
  pool->New_DespawnEffect(b, "me");
  ResourceManager::Instance()->DestroyOrCancelAllAsset("me");
  // While "other" still holds the bundle, the idle effects stay usable. The latest returned, b,
  // comes first; clearing then destroys only a, and the two effects on show account for the count
  // of 2.
  EXPECT_EQ(spawn(0), b);
  pool->ClearPoolEffect();
  step(1);
  EXPECT_FALSE(a);
  EXPECT_EQ(held(0), 2);
}

TEST_F(EffectPoolTest, HoldsNothingForAnIdleEffectThatIsDestroyed) {
  Ref<SceneObject> idle = spawn(0);
  pool->New_DespawnEffect(idle, "me");
  // An effect destroyed from outside can't be spawned again, so the pool itself has to let go of
  // its reference.
  destroyNow(idle);
  spawn(1);
  pool->ClearPoolEffect();
  EXPECT_EQ(held(0), 0);
}

TEST_F(EffectPoolTest, RemembersTheLastTen) {
  pool->AddPoolSet(path(1));
  Ref<SceneObject> idle = spawn(0), used = spawn(0);
  pool->New_DespawnEffect(idle, "me");
  std::vector<Ref<SceneObject>> others;
  // Two spawns of effect 0 and eight of effect 1 make ten, and the idle one survives. The eleventh
  // pushes it out and destroys it; the twelfth pushes out the other, which is in use and therefore
  // stays.
  for (int i = 0; i < 8; ++i) others.push_back(spawn(1));
  EXPECT_TRUE(idle);
  EXPECT_EQ(held(0), 2);
  spawn(1);
  EXPECT_FALSE(idle);
  EXPECT_EQ(held(0), 1);
  spawn(1);
  EXPECT_TRUE(used);
  EXPECT_EQ(held(0), 1);

  pool->New_DespawnEffect(used, "me");
  pool->New_DespawnEffect(others[0], "me");
  // Destroys others[0], which is among the last ten, but passes over the effect that has dropped
  // out of them.
  pool->ClearPoolEffect();
  step(1);
  EXPECT_FALSE(others[0]);
  EXPECT_TRUE(others[1]);
  EXPECT_EQ(spawn(0), used) << "forgotten, but still to be had";
}

TEST_F(EffectPoolTest, SurvivesTheHooksOfAnEffect) {
  const std::function<void(Spark&)> hooks[] = {
      [&](Spark& spark) { destroyNow(&spark.object()); },
      [&](Spark& spark) { pool->New_DespawnEffect(&spark.object(), "me"); },
      [&](Spark&) { pool->ClearPoolEffect(); },
      [&](Spark&) { pool->RemovePoolSet(path(0)); },
  };
  for (auto& hook : hooks) {
    pool->AddPoolSet(path(0));
    Ref<SceneObject> effect = spawn(0);
    ASSERT_TRUE(effect);
    // Runs once, as the effect is disabled on its return, and changes the pool in the middle of
    // that.
    Spark::disabled = hook;
    pool->New_DespawnEffect(effect, "me");
    step(1);
    pool->AddPoolSet(path(0));
    // Two spawns without a return between them would show an effect that is listed twice or
    // already dead.
    Ref<SceneObject> a = spawn(0), b = spawn(0);
    EXPECT_TRUE(a && b && a != b);
  }
}

TEST_F(EffectPoolTest, HandsFailuresOn) {
  // A path without a bundle and an empty one both end in a rejected promise, not a pending one.
  for (const char* path : {"fx/none.prefab", ""}) {
    auto spawned = pool->New_SpawnEffect(path, "me");
    step();
    EXPECT_EQ(spawned->state(), PromiseState::Rejected) << path;
  }
  log.expect("Assert str IsNull failed");
}

}  // namespace
}  // namespace kvrn
