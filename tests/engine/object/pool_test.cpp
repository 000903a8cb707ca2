/*
 * Checks the pools that keep objects for later use, in a scene and outside of one, and a
 * constraint that follows several transforms. The scene tests advance time through frame(), which
 * also carries out what destroy() has put off to the end of the frame. Pool needs neither a scene
 * nor frames.
 */
#include "engine/object/pool.h"

#include "engine/scene/constraint.h"
#include "engine/scene/scene_fixture.h"
#include "engine/scene/spawn_pool.h"

namespace engine {
namespace {

class PoolTest : public SceneTest {};

TEST_F(PoolTest, SpawnPoolCullsIdleInstances) {
  SceneObject* root = SceneObject::create("PoolRoot");
  auto* pool = root->add<SpawnPool>();
  SceneObject* source = SceneObject::create("fx");
  SubPool& effects = pool->create(*source, "fx/glow");
  // Instances are found by the path given to create(), not by the name of their source.
  EXPECT_EQ(pool->spawn("fx"), nullptr);
  EXPECT_THROW(pool->create(*source, "fx/glow"), std::invalid_argument);

  std::vector<Ref<SceneObject>> out;
  for (int i = 0; i < 13; ++i) out.emplace_back(pool->spawn("fx/glow"));
  // Taken away from the pool's object, to which despawn() has to bring it back.
  out[0]->transform().setParent(nullptr);
  frame();
  for (auto& instance : out) EXPECT_TRUE(pool->despawn(instance));
  EXPECT_FALSE(pool->despawn(out[0]));
  EXPECT_FALSE(out[0]->isActive());
  EXPECT_EQ(out[0]->transform().parent(), &root->transform());

  // After 9 all 13 still rest. Past 10 a round of culling takes ten of them, past 20 it takes two
  // more, and the last one is kept however long it rests.
  frame(9);
  EXPECT_EQ(effects.idle.size(), 13u);
  frame(1.1);
  EXPECT_EQ(effects.idle.size(), 3u);
  frame(10.1);
  EXPECT_EQ(effects.idle.size(), 1u);
  frame(10.1);
  EXPECT_EQ(pool->spawn("fx/glow"), out[12]);

  pool->despawn(out[12]);
  // It still exists and rests in the pool, but must not be handed out any more.
  destroy(out[12]);  // at the end of the frame
  const Ref<SceneObject> other = pool->spawn("fx/glow");
  EXPECT_NE(other, out[12]);

  EXPECT_TRUE(effects.isInUse());
  destroyNow(other);
  EXPECT_FALSE(effects.isInUse());
  Ref<SceneObject> last = pool->spawn("fx/glow");
  // Takes along the instance that is still in use.
  pool->destroySubPool("fx/glow");
  frame();
  EXPECT_FALSE(last);
  EXPECT_TRUE(pool->subPools().empty());
}

// As when a script answers the end of an effect with the next one.
TEST_F(PoolTest, WhatIsGivenBackRestsBeforeItIsTakenAgain) {
  struct Effect : Component {
    static void describe(Class<Effect>& c) { c.name("Test.Effect").base<Component>(); }
    void onDisabled() override { ended(); }
    std::function<void()> ended;
  };
  auto* pool = SceneObject::create("PoolRoot")->add<SpawnPool>();
  pool->create(*SceneObject::create("fx"), "fx");
  const Ref<SceneObject> first = pool->spawn("fx");
  Ref<SceneObject> next;
  auto* effect = first->add<Effect>();
  // Runs in the middle of despawn(first), when first is not yet at rest, so the pool has to hand
  // out another instance.
  effect->ended = [&] { next = pool->spawn("fx"); };
  pool->despawn(first);
  effect->ended = [] {};
  EXPECT_TRUE(next->isActive());
  EXPECT_FALSE(first->isActive());
  EXPECT_EQ(first->transform().parent(), &pool->transform());
  EXPECT_EQ(pool->spawn("fx"), first);

  // Now the pool itself goes away while it is taking an instance back.
  effect->ended = [&] { pool->destroySubPool("fx"); };
  pool->despawn(first);
  frame();
  EXPECT_FALSE(first);
  EXPECT_FALSE(next);
}

TEST(Pool, KeepsUpToItsMaximum) {
  int made = 0;
  Pool<std::shared_ptr<int>> pool([&] { return std::make_shared<int>(++made); },
                                  [](auto& number) { *number = 0; }, 1, 2);
  // Makes the numbers 1, 2 and 3. Only two may rest, so c is dropped, and the last one given back
  // is the first to be taken.
  auto a = pool.take(), b = pool.take(), c = pool.take();
  pool.giveBack(a);
  EXPECT_EQ(*a, 0);
  EXPECT_THROW(pool.giveBack(a), std::logic_error);
  pool.giveBack(b);
  pool.giveBack(c);
  EXPECT_EQ(pool.take(), b);
  EXPECT_EQ(pool.take(), a);
  EXPECT_EQ(*pool.take(), 4) << "the third was dropped";
}

TEST_F(PoolTest, ConstraintsFollowTheWeightedMiddle) {
  Transform &a = SceneObject::create()->transform(), &b = SceneObject::create()->transform();
  a.setPosition({4, 0, 0});
  b.setPosition({0, 8, 0});
  b.setEuler({0, 90, 0});
  auto* constraint = SceneObject::create()->add<ParentConstraint>();
  // The missing source doesn't count, in spite of its weight. The others give x = 4 * 1/4 = 1, y =
  // 8 * 3/4 = 6 and a turn of 90 * 3/4 = 67.5 degrees; the offset is added without being turned.
  constraint->sources = {{&a, 1}, {&b, 3}, {nullptr, 5}};
  constraint->translationOffset = {0, 0, 1};
  frame();
  EXPECT_EQ(constraint->transform().position(), Vec3(0));
  constraint->isOn = true;
  frame();
  EXPECT_EQ(constraint->transform().position(), Vec3(1, 6, 1));
  EXPECT_NEAR(constraint->transform().euler().y, 67.5f, 1e-3f);
}

}  // namespace
}  // namespace engine
