/*
 * Plays effects made of small parts and checks what is shown, moved, copied or faded after given
 * frames. A launcher on the effect plays the parts below it, at once when it is added to a shown
 * object, again with PlayFX and again when the object is shown after hiding. A new play replaces
 * the running one, and hiding the effect ends it. Actor stands in for a part and acts on the
 * effect from inside a play.
 */
#include "fx/parts/effect_parts.h"

#include <gmock/gmock.h>

#include "app/game_main.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/fade_group.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "support/captured_log.h"
#include "support/shaders.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// Does what a test wants at one of its moments, and notes how often it was played and released.
struct Actor final : Component, IBaseComponent {
  static void describe(Class<Actor>& c) {
    c.name("Actor").base<Component>().implements<IBaseComponent>();
  }
  static inline std::function<void()> first, later;
  int plays = 0, laterSteps = 0, releases = 0;

  Routine Trigger() override { return run(this); }
  static Routine run(Ref<Actor> self) {
    ++self->plays;
    // The action is shared by all actors and is taken out before it runs, so one that plays the
    // effect again does not call itself without end. The temporary also keeps the function alive
    // if it destroys this actor.
    if (first) std::exchange(first, {})();
    co_await nextFrame();
    // The actor may be destroyed while the routine waits, so the reference is tested before its
    // counters are touched.
    if (!self) co_return;
    ++self->laterSteps;
    if (later) std::exchange(later, {})();
  }
  void ComponentDestroy() override { ++releases; }
};

struct EffectPartsTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* main = SceneObject::create("Main", nullptr, {&classOf<GameMain>()});
  Ref<SceneObject> effect = SceneObject::create("Effect");
  Ref<SceneObject> part = SceneObject::create("Part", &effect->transform());

  ~EffectPartsTest() override {
    // The actions are static and capture the fixture, so one left over must not reach the next
    // test.
    Actor::first = Actor::later = nullptr;
    LuaHostManager::DisposeLuaEnv();
  }
  FXComponentLaunch* launch() { return effect->add<FXComponentLaunch>(); }
};

TEST_F(EffectPartsTest, PlayAnewWithEachShowAndEndWithIt) {
  auto* actor = part->add<Actor>();
  part->setActive(false);
  effect->setActive(false);
  FXComponentLaunch* launcher = launch();
  launcher->PlayFX();
  EXPECT_EQ(actor->plays, 2);  // by being shown, and by the call
  clock.step(0.1);
  // The play begun by showing was cut off by the call before its second frame.
  EXPECT_EQ(actor->laterSteps, 1);  // of the second play alone
  launcher->PlayFX();
  effect->setActive(false);
  // Three plays have begun by now, but replacing one does not count as a release; hiding does.
  EXPECT_EQ(actor->releases, 1);
  clock.step(0.1);
  EXPECT_EQ(actor->laterSteps, 1);
}

TEST_F(EffectPartsTest, BearWhatAPartDoesToThem) {
  const std::pair<const char*, std::function<void()>> actions[] = {
      {"play", [&] { effect->get<FXComponentLaunch>()->PlayFX(); }},
      {"hide", [&] { effect->setActive(false); }},
      {"destroy it", [&] { destroy(effect.get()); }},
      {"destroy the part", [&] { destroy(part.get()); }},
      {"destroy the launcher", [&] { destroy(effect->get<FXComponentLaunch>()); }},
  };
  for (const auto& [name, action] : actions) {
    // Each action runs once within the launch and once a frame later, when the play is resumed.
    for (auto* moment : {&Actor::first, &Actor::later}) {
      SCOPED_TRACE(name);
      effect = SceneObject::create("Effect");
      part = SceneObject::create("Part", &effect->transform());
      part->add<Actor>();
      // With two actors, one is still waiting for its turn when the other acts.
      part->add<Actor>();
      *moment = action;
      launch();
      clock.step(0.1, 3);
    }
  }
}

TEST_F(EffectPartsTest, ShowAndHideInTime) {
  part->add<FXDelayActiveComponent>();
  effect->add<FXDelayActiveComponent>()->delay = 0.2f;  // beside the launcher itself
  effect->add<FXDurationComponent>()->duration = 1;
  launch();
  std::string shown;
  for (int i = 0; i < 6; ++i) {
    shown += effect->activeSelf() ? part->activeSelf() ? "both " : "effect " : "none ";
    clock.step(0.21);
  }
  // Strings are noted at 0, 0.21, 0.42, 0.63, 0.84 and 1.05 s. The effect is gone at 1.05 s, so
  // its duration of 1 counts from the launch and not from its showing after 0.2 s. Being hidden by
  // its own delay must not end the play, unlike hiding from outside.
  EXPECT_EQ(shown, "none effect effect both both none ");
}

TEST_F(EffectPartsTest, AreSeenAsLongInEachPlay) {
  const Ref<SceneObject> hidden = SceneObject::create("Hidden", &effect->transform());
  hidden->setActive(false);
  for (auto& each : {part, hidden}) each->add<FXDurationComponent>()->duration = 0.2f;
  FXComponentLaunch* launcher = launch();
  for (int play = 0; play < 3; ++play) {
    EXPECT_TRUE(part->activeSelf()) << play;
    // A part that was hidden before the play stays so, whatever its duration.
    EXPECT_FALSE(hidden->activeSelf()) << play;
    clock.step(0.1, 4);
    EXPECT_FALSE(part->activeSelf()) << play;
    if (play == 0) launcher->PlayFX();
    if (play == 1) effect->setActive(false);  // into its pool
    effect->setActive(true);
  }
}

TEST_F(EffectPartsTest, MoveSomeTimesOver) {
  auto* move = part->add<FXMoveComponent>();
  move->startPos = {1, 0, 0};
  move->endPos = {3, 0, 0};
  move->duration = 1;
  move->repeatInterval = 1.5f;
  move->repeatTimes = 2;
  part->setActive(false);
  launch();
  EXPECT_TRUE(part->activeSelf());
  clock.step(0);
  // The frames end at 0.5, 1, 1.5, 2 and 2.5 s. The second run is due at 1.5 s, and that frame
  // already shows x = 2 instead of the start at 1. From 2 s on it rests at 3, until both intervals
  // of 1.5 s are over at 3 s and the part hides.
  for (float x : {2.f, 3.f, 2.f, 3.f, 3.f}) {
    clock.step(0.5);
    EXPECT_NEAR(part->transform().localPosition().x, x, 1e-4f);
  }
  clock.step(0.5);
  EXPECT_FALSE(part->activeSelf());
}

TEST_F(EffectPartsTest, HitsLieAroundTheirTarget) {
  auto* hits = part->add<FXRandomHitComponent>();
  hits->targetPos = {10, 20, 0};
  hits->hitRect = {-1, 1, 2, 3};
  hits->repeatInterval = 0.1f;
  hits->repeatTimes = 3;
  hits->copy = true;
  FXComponentLaunch* launcher = launch();
  // This replaces the play begun by the launch; if both went on, there would be more than three
  // marks.
  launcher->PlayFX();
  auto marks = [&] {
    int count = 0;
    for (int i = 0; i < effect->transform().childCount(); ++i) {
      Transform* child = effect->transform().child(i);
      if (child->name() != "temp") continue;
      ++count;
      // The rectangle reads as x from -1 to 1 and y from 2 to 3 around the target, so marks lie at
      // x 9 to 11 and y 22 to 23.
      const Vec3 beside = child->localPosition() - hits->targetPos;
      EXPECT_LE(std::abs(beside.x), 1);
      EXPECT_NEAR(beside.y, 2.5f, 0.5f);
      EXPECT_TRUE(child->object().activeSelf());
      // A mark that kept this component could make marks of its own.
      EXPECT_FALSE(child->object().get<FXRandomHitComponent>());
    }
    return count;
  };
  clock.step(0.11, 3);
  EXPECT_FALSE(part->activeSelf());
  clock.step(0.11, 2);
  EXPECT_EQ(marks(), 3);
  launcher->PlayFX();
  clock.step(0);
  // A new play clears the old marks and may have set its first one already.
  EXPECT_LE(marks(), 1);
  effect->setActive(false);
  clock.step(0);
  EXPECT_EQ(marks(), 0);
}

TEST_F(EffectPartsTest, ChooseTheirSide) {
  auto* top = SceneObject::create("Top", &part->transform());
  auto* left = SceneObject::create("Left", &part->transform());
  auto* hits = part->add<FXRandomHitComponent>();
  auto* select = part->add<FXSelectTopOrLeftComponent>();
  select->topTemplate = top;
  select->leftTemplate = left;
  auto* look = part->add<FXLookAtComponent>();
  FXComponentLaunch* launcher = launch();
  struct Case {
    Vec3 target;
    bool isTop, isRight;
  };
  // The part stands at the origin. A target above it picks left and one at its own height picks
  // top; x = 0 does not count as right, so the part is turned by 180 degrees.
  for (const Case& c :
       {Case{{0, 5, 0}, false, false}, {{0, 0, 0}, true, false}, {{5, 0, 0}, true, true}}) {
    hits->targetPos = c.target;
    look->SetTargetPosition(c.target);
    launcher->PlayFX();
    EXPECT_EQ(top->activeSelf(), c.isTop);
    EXPECT_EQ(left->activeSelf(), !c.isTop);
    EXPECT_NEAR(part->transform().localEuler().y, c.isRight ? 0 : 180, 1e-3f);
  }
}

TEST_F(EffectPartsTest, FadeWithTheGroupAboveForSomeFrames) {
  auto* group = effect->add<FadeGroup>();
  part->add<ParticleSystem>();
  auto* renderer = part->getOrAdd<ParticleRenderer>();
  auto shader = make<Shader>(R"(/* {"name": "Faded", "properties": {"_CustomAlphaFactor": 1}} */)");
  auto material = make<Material>(shader);
  renderer->setMaterial(material);
  part->add<FXAlphaComponent>()->syncFrameCount = 3;
  group->setAlpha(0.5f);
  launch();
  std::vector<float> seen;
  for (float alpha : {0.4f, 0.3f, 0.2f, 0.1f}) {
    seen.push_back(renderer->ownMaterial()->number("_CustomAlphaFactor"));
    group->setAlpha(alpha);
    clock.step(0.1);
  }
  // The launch writes 0.5 and counts as the first of the three frames, so 0.4 and 0.3 follow and
  // 0.2 is ignored. The values go to the renderer's own material, and the shared one keeps its 1.
  EXPECT_THAT(seen, testing::ElementsAre(0.5f, 0.4f, 0.3f, 0.3f));
  EXPECT_EQ(material->number("_CustomAlphaFactor"), 1);
}

}  // namespace
}  // namespace kvrn
