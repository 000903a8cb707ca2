/*
 * Plays coin animations against a clock that is stepped by hand, then checks what is visible and
 * which callbacks have come. One fixture starts its plays from a script, whose counters are read
 * back through told(); the other calls the manager directly and looks at the children of the
 * effect's transform. In both, the constructor builds the scene, and a test starts a play, moves
 * the clock by known steps and compares. Counters run on within a test, so later expectations
 * include the earlier plays.
 */
#include <gmock/gmock.h>

#include "engine/canvas/label.h"
#include "engine/script/script_env.h"
#include "fx/coin_fly_effect_mgr.h"
#include "fx/coin_fly_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// The order of the members matters: rect() hangs its objects under canvas, so canvas has to be
// declared, and thereby created, before the rectangles.
struct CoinFlyTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* canvas = SceneObject::create("Canvas");
  Ref<RectTransform> container = rect("Container", {0, 0}), from = rect("From", {-100, 0}),
                     target = rect("Target", {100, 50}), coin = rect("Coin", {0, 0}),
                     gem = rect("Gem", {0, 0});
  CoinFlyManager* coins = canvas->add<CoinFlyManager>();
  Ref<ScriptEnv> env = make<ScriptEnv>();

  CoinFlyTest() {
    coins->animationContainer = container;
    coins->coinPrefab = coin;
    coins->animationDuration = 1;
    coins->explodeAnimationDuration = 0.1f;
    coins->explodeForceOffset = 10;
    coins->delayBetweenCoins = 0.1f;
    env->setGlobal("coins", coins);
    env->setGlobal("from", from);
    env->setGlobal("target", target);
    env->setGlobal("gem", gem);
    // The script counts landed coins in one and finished plays in all. It clears next before
    // calling it, so a play of several coins starts its follower once and not again with each
    // landing.
    env->run(R"(
      one, all = 0, 0
      function play(count, template, style, next)
        coins:Play(count, from, target, template, function()
          one = one + 1
          if next then local call = next; next = nil; call() end
        end, function() all = all + 1 end, 1, style, 0, 0)
      end)",
             "test");
  }
  Ref<RectTransform> rect(const char* name, Vec2 place) {
    RectTransform& made = SceneObject::create(name, &canvas->transform())->transform().makeRect();
    made.setAnchoredPosition(place);
    made.setSize({20, 20});
    return &made;
  }
  void run(const char* script) { env->run(script, "test"); }
  // Those that have landed, and how often all had.
  std::pair<int, int> told() {
    auto results = env->run("return one, all", "test");
    return {valueTo<int>(results[0]), valueTo<int>(results[1])};
  }
  // Coins in the pool are switched off and don't count. The match is by prefix, because a copy has
  // a longer name than its template.
  int shown(const char* name) const {
    int count = 0;
    for (int i = 0; i < container->childCount(); ++i) {
      const SceneObject& child = container->child(i)->object();
      count += child.activeSelf() && child.name().starts_with(name);
    }
    return count;
  }
};

TEST_F(CoinFlyTest, FlyToTheCounterAndTellOfEach) {
  // Without coins there is only the error in the log and no callback: the first real play below
  // still reads 3 and 1.
  run("play(0, nil, 0)");
  log.expect("CoinFlyManager Error, coinNum is zero");
  target->setSize({40, 30});
  run("play(3, nil, 0)");
  // Each step is a little longer than the 0.1 s between two coins, so three steps are enough to
  // bring out three.
  clock.step(0.11, 3);
  EXPECT_EQ(shown("Coin"), 3);
  // 0.33 s and 12 times 0.05 s make 0.93 s, less than the flight of 1 s, so none can have landed
  // yet.
  clock.step(0.05, 12);
  EXPECT_EQ(told(), std::pair(0, 0));
  clock.step(0.05, 20);
  EXPECT_EQ(told(), std::pair(3, 1));
  EXPECT_EQ(shown("Coin"), 0);  // back in the pool
  EXPECT_EQ(container->childCount(), 3);

  run("play(1, nil, 2)");  // a style that only bursts
  clock.step(0.05, 40);
  // 3 + 1 landings and 1 + 1 ends. A coin of this style isn't put away afterwards and stays
  // visible.
  EXPECT_EQ(told(), std::pair(4, 2));
  EXPECT_EQ(shown("Coin"), 1);
}

TEST_F(CoinFlyTest, ATemplateOfItsOwnEndsTheOthersAndGoesWithThePlay) {
  run("play(2, nil, 1)");
  clock.step(0.1, 4);
  // Another template ends the play that is under way: its coins are gone before they land.
  run("play(2, gem, 1)");
  clock.step(0.1, 4);
  EXPECT_EQ(shown("Coin"), 0);
  EXPECT_EQ(shown("Gem"), 2);
  // The next one has the usual template again; what flies lands as it is.
  run("play(1, nil, 1)");
  clock.step(0.1, 3);
  EXPECT_EQ(shown("Gem"), 2);
  EXPECT_EQ(shown("Coin"), 1);
  clock.step(0.1, 20);
  EXPECT_EQ(shown("Gem") + shown("Coin"), 0);
}

TEST_F(CoinFlyTest, ACallbackMayStartTheNextPlay) {
  run("play(1, gem, 1, function() play(2, gem, 1) end)");
  clock.step(0.1, 50);
  // One coin and then two make 3 landings in 2 plays. The container is empty because copies of a
  // template that came with the call are destroyed, not pooled.
  EXPECT_EQ(told(), std::pair(3, 2));
  EXPECT_EQ(container->childCount(), 0);
}

TEST_F(CoinFlyTest, CoinsWithoutATargetVanish) {
  run("play(2, nil, 1)");
  clock.step(0.11);
  clock.step(0.02);  // one has burst out, the other one waits
  destroy(&target->object());
  clock.step(0.1, 20);
  EXPECT_EQ(shown("Coin"), 0);
  // A play that loses its target ends quietly, without either callback.
  EXPECT_EQ(told(), std::pair(0, 0));
}

struct CoinBurstTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* root = SceneObject::create("Root");
  CoinFlyEffect* effect = child("Effect")->add<CoinFlyEffect>();
  Ref<CoinFlyEffectMgr> manager;
  int ends = 0;

  CoinBurstTest() {
    // The root stays off until the fields are set, so whatever runs on activation finds them
    // filled.
    root->setActive(false);
    manager = root->add<CoinFlyEffectMgr>();
    manager->CoinPrefab = child("Coin");
    manager->GameObjectPool = child("Pool");
    manager->StartTransform = &child("From")->transform();
    manager->Effect = effect;
    root->setActive(true);
  }
  SceneObject* child(const char* name) { return SceneObject::create(name, &root->transform()); }
  void play(int count) {
    manager->PlayEffect(
        count, "+5", [this] { ++ends; }, nullptr, nullptr, nullptr, 0, 2);
  }
  int flying() const { return effect->transform().childCount(); }
};

TEST_F(CoinBurstTest, ScattersAlikeAndLandsOnce) {
  // The constructor leaves TargetTransform unset. Without it the call only logs, and ends stays 0.
  play(4);
  log.expect("Wrong param. Please check");
  manager->TargetTransform = &child("To")->transform();
  manager->TargetTransform->setPosition({40, 0, 0});
  std::vector<Vec3> places[2];
  // The second round begins while the first coins still fly and has to replace them. Equal places
  // mean that the scattering is the same in each burst.
  for (auto& scattered : places) {
    play(4);
    clock.step(0.1, 8);
    for (int i = 0; i < flying(); ++i) {
      scattered.push_back(effect->transform().child(i)->position());
      // The way is 40 long, from 0 to 40 on the x axis, so 20 percent of it is 8; the rest is for
      // rounding.
      EXPECT_LE(glm::length(scattered.back()), 8.01f);  // 20 percent of the way
    }
    EXPECT_EQ(effect->transform().child(0)->localScale(), Vec3(2));
  }
  EXPECT_EQ(places[0], places[1]);
  EXPECT_EQ(places[1].size(), 4u);  // nothing of the first burst has stayed
  clock.step(0.1, 40);
  EXPECT_EQ(flying(), 0);
  // Three calls but one end: the first was refused and the second was replaced in flight.
  EXPECT_EQ(ends, 1);
}

TEST_F(CoinBurstTest, TheTextRisesAndFades) {
  manager->TargetTransform = &child("To")->transform();
  manager->TextObj = child("Text");
  manager->TextObj->add<Label>();
  play(1);
  Ref<Transform> text = root->transform().find("Text(Clone)");
  EXPECT_EQ(text->object().get<Label>()->text(), "+5");
  EXPECT_EQ(text->object().get<Label>()->color().a, 0);
  clock.step(0.2, 5);
  EXPECT_NEAR(text->localPosition().y, 50, 0.01f);
  EXPECT_EQ(text->object().get<Label>()->color().a, 1);
  clock.step(0.2, 8);
  EXPECT_FALSE(text);
  play(1);
  manager->Clear();
  clock.step(0.1);
  // Effect, Coin, Pool, From, To and the template Text are the six.
  EXPECT_EQ(root->transform().childCount(), 6);  // all but the new text
  EXPECT_EQ(flying(), 0);
}

}  // namespace
}  // namespace kvrn
