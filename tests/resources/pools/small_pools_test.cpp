// The pools of render objects and of coins, and the components that remember assets.
#include "core/script/lua_host_manager.h"
#include "effects_fixture.h"
#include "resources/pools/asset_holders.h"
#include "resources/pools/object_pool.h"
#include "resources/pools/render_object_pool_manager.h"

namespace kvrn {
namespace {

TEST(RenderObjectPool, GivesObjectsAgain) {
  CapturedLog log;
  auto& pool = RenderObjectPoolManager::Instance();
  Transform& root = findObject("RenderObject_Pool")->transform();
  Ref<SceneObject> card = SceneObject::createTemplate("Card");
  Ref<SceneObject> first = pool.Spawn(*card), second = pool.Spawn(*card);
  // New copies are named after the template plus a running number, so the first two spawned from
  // "Card" read "Card1" and "Card2".
  EXPECT_EQ(first->name() + second->name(), "Card1Card2");
  EXPECT_EQ(first->transform().parent(), &root);
  EXPECT_TRUE(pool.IsPoolInstance(first));
  EXPECT_FALSE(pool.IsPoolInstance(card) || pool.IsPoolInstance(nullptr));

  // Move and turn the object first, so that the checks after the next Spawn prove that parent and
  // rotation are reset.
  first->transform().setParent(nullptr);
  first->transform().setEuler({0, 90, 0});
  pool.Despawn(first);
  pool.Despawn(second);
  pool.Despawn(first);  // once more does nothing
  EXPECT_FALSE(first->isActive());
  destroy(second);  // at the end of the frame
  // Both objects were given back, but second is already doomed, so first must come. The next call
  // finds first in use and needs another object.
  EXPECT_EQ(pool.Spawn(*card), first);
  EXPECT_NE(pool.Spawn(*card), first);
  EXPECT_EQ(first->transform().rotation(), Quat());
  EXPECT_TRUE(first->isActive());
  EXPECT_EQ(first->transform().parent(), &root);

  // An object that the pool didn't spawn is destroyed instead of kept, with one line in the log.
  // The count also proves that the repeated Despawn above was silent.
  SceneObject* other = SceneObject::create();
  pool.Despawn(other);
  EXPECT_TRUE(isDoomed(other));
  EXPECT_EQ(log.take().size(), 1u);

  // The pool must survive the loss of its root and still spawn.
  destroyNow(&root.object());
  EXPECT_TRUE(pool.Spawn(*card));
}

TEST(RenderObjectPool, LiesOnTheTableForAdjustments) {
  // The script flag and the object Main/Offset have to exist before Instance() is called, because
  // the child is looked for right after it.
  LuaHostManager::CreateLuaEnv()->run("g_InsideGameEffectMgr = {openTestAdjust = true}", "test");
  Transform& offset =
      SceneObject::create("Offset", &SceneObject::create("Main")->transform())->transform();
  offset.setPosition({1, 2, 3});
  RenderObjectPoolManager::Instance();
  ASSERT_EQ(offset.childCount(), 1);
  EXPECT_EQ(offset.child(0)->position(), Vec3(1, 2, 3));
  LuaHostManager::DisposeLuaEnv();
}

struct CoinPoolTest : testing::TestWithParam<PoolBehaviour> {
  // With CanvasGroup a hidden coin stays active and is merely transparent. It must then also stop
  // taking input, so both input flags have to follow alpha.
  bool isShown(SceneObject* coin) {
    if (GetParam() == PoolBehaviour::SetActive) return coin->activeSelf();
    auto& group = *coin->get<FadeGroup>();
    EXPECT_TRUE(coin->activeSelf());
    EXPECT_EQ(group.interactable(), group.alpha() == 1);
    EXPECT_EQ(group.blocksRaycasts(), group.alpha() == 1);
    return group.alpha() == 1;
  }
  CapturedLog log;
};

TEST_P(CoinPoolTest, GivesTheFirstThatIsFree) {
  Ref<SceneObject> coin = SceneObject::createTemplate("Coin");
  Transform* box = ObjectPool::CreatePoolContainer(nullptr, "Box");
  EXPECT_FALSE(box->object().activeSelf());
  auto pool = make<ObjectPool>(coin, 3, box, GetParam());
  ASSERT_EQ(box->childCount(), 3);
  EXPECT_FALSE(isShown(&box->child(0)->object()));

  Ref<SceneObject> made[3], coins[4];
  for (int i = 0; i < 3; ++i) made[i] = &box->child(i)->object();
  Transform& table = SceneObject::create()->transform();
  // Four are taken where three were made: the first three come in child order, and the pool grows
  // by one for the fourth.
  for (auto& taken : coins) taken = pool->GetObject(&table);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(coins[i], made[i]);
  EXPECT_EQ(table.childCount(), 4);
  EXPECT_TRUE(isShown(coins[3]));

  // The call names no pool, yet the coin returns hidden to its own box and is the next to be
  // handed out.
  ObjectPool::ReturnObjectToPool(coins[1]);
  EXPECT_EQ(coins[1]->transform().parent(), box);
  EXPECT_FALSE(isShown(coins[1]));
  EXPECT_EQ(pool->GetObject<PoolObject>(&table), coins[1]->get<PoolObject>());
  // The table is no pooled object, which costs one line in the log.
  ObjectPool::ReturnObjectToPool(&table.object());
  EXPECT_EQ(log.take().size(), 1u);

  // A coin destroyed while in use must be skipped when all return: four less one leaves three.
  destroyNow(coins[0]);
  pool->ReturnAllObjectsToPool();
  EXPECT_EQ(box->childCount(), 3);
  EXPECT_EQ(pool->GetObject(), coins[1]);
  pool->DestroyAllObjects();
  for (int i = 1; i < 4; ++i) EXPECT_TRUE(isDoomed(coins[i]));
  // The pool stays usable after DestroyAllObjects and makes a fresh object.
  EXPECT_FALSE(isDoomed(pool->GetObject()));
}
INSTANTIATE_TEST_SUITE_P(Ways, CoinPoolTest,
                         testing::Values(PoolBehaviour::SetActive, PoolBehaviour::CanvasGroup));

struct GameObjectAssetTest : EffectBundles {};

TEST_F(GameObjectAssetTest, GivesTheLatestOneBack) {
  packEffects(2);
  for (int i : {0, 1}) ResourceManager::Instance()->GetAssetSync<SceneObject>(path(i), "me");
  auto* asset = SceneObject::create()->add<GameObjectAsset>();
  asset->AddAsset(path(0), "me");
  asset->AddAsset(path(1), "me");
  // A copied component doesn't inherit the remembered asset, so its RemoveAsset leaves the count
  // at 1.
  copy(&asset->object())->get<GameObjectAsset>()->RemoveAsset();
  EXPECT_EQ(held(1), 1);
  // The second AddAsset replaced the first. One call gives path(1) back, the repeated call does
  // nothing, and path(0) stays held.
  asset->RemoveAsset();
  asset->RemoveAsset();
  EXPECT_EQ(held(0), 1);
  EXPECT_EQ(held(1), 0);
}

}  // namespace
}  // namespace kvrn
