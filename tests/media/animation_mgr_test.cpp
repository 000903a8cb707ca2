/*
 * Checks playing, posing, stopping and loading of clips through AnimationMgr, and entering a state
 * through AnimatorMgr, on small scene objects. Two clocks drive the tests: after() ticks CTickMgr,
 * on which the end callbacks depend, while clock.step() moves the poses. Callbacks write texts
 * into the list of the fixture, and errors are matched against the log in the order in which they
 * arise. Since a clip's curve equals its time, a height tells which moment of a clip is shown.
 */
#include "media/animation_mgr.h"

#include <gmock/gmock.h>

#include "engine/animation/state_machine.h"
#include "engine/content/load_gate.h"
#include "engine/scene/life_cycle.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Objects whose height is the time of the clip that they show.
struct AnimationMgrTest : Bundles {
  std::vector<std::string> heard;

  AnimationMgrTest() { CTickMgr::Init(100); }
  ~AnimationMgrTest() override { LifeCycle::destroyAll(); }

  // The curve runs from (0, 0) to (length, length), so a clip of 3 s that is sampled at 0.5 s puts
  // its object at height 0.5.
  static Ref<Clip> clip(const std::string& name, float length, WrapMode mode = WrapMode::Once) {
    auto clip = make<Clip>();
    clip->setName(name);
    clip->wrapMode = mode;
    clip->add({"", "Transform", "localPosition.y", Curve::straight(0, 0, length, length)});
    return clip;
  }
  // Each clip is added under its own name, which is the key that state() and the AnimationMgr
  // calls look up later.
  static ClipPlayer* player(const std::vector<Ref<Clip>>& clips, const std::string& name = "hero") {
    auto* player = SceneObject::create(name)->add<ClipPlayer>();
    for (Clip* clip : clips) player->add(clip, clip->name());
    return player;
  }
  static float height(ClipPlayer* player) { return player->transform().localPosition().y; }
  // The callback holds its own copy of the text but only a pointer to the fixture, so it must not
  // run once the fixture is gone.
  Callback<void()> note(const std::string& text) {
    return [=, this] { heard.push_back(text); };
  }
  // Passes the time in a single tick and empties the list, so that each call returns just what was
  // heard since the one before.
  std::vector<std::string> after(uint32_t ms) {
    CTickMgr::OnTick(ms);
    return std::exchange(heard, {});
  }
};

TEST_F(AnimationMgrTest, TellsOfTheEndOfAClip) {
  struct Case {
    float speed;
    WrapMode mode;
    uint32_t ms;  // 0 for never
  };
  // The time to the end is the length divided by the size of the speed: 1.5 s at 0.5 gives 3000
  // ms, at 2 gives 750 ms, and at -1 still 1500 ms. Speed 0 and the modes Loop and ClampForever
  // never come to an end.
  for (auto [speed, mode, ms] : {Case{0.5, WrapMode::Once, 3000}, Case{2, WrapMode::Once, 750},
                                 Case{-1, WrapMode::Once, 1500}, Case{0, WrapMode::Once, 0},
                                 Case{1, WrapMode::Loop, 0}, Case{1, WrapMode::ClampForever, 0}}) {
    AnimationMgr::Play(player({clip("run", 1.5, mode)}), "run", note("end"), speed, 0.5);
    // The end is told only once the time has been exceeded: nothing is heard at exactly 3000 ms,
    // and the one further millisecond brings the callback.
    EXPECT_THAT(after(ms ? ms : 9999), IsEmpty()) << speed;
    EXPECT_EQ(after(1).size(), ms ? 1 : 0) << speed;
  }

  // Copies share their clips.
  const Ref<Clip> shared = clip("run", 1);
  ClipPlayer *one = player({shared}), *other = player({shared}), *gone = player({shared});
  AnimationMgr::Play(one, "run", note("one"), 1, 0);
  AnimationMgr::Play(other, "run", note("other"), 1, 0);
  AnimationMgr::Play(gone, "run", note("gone"), 1, 0);
  after(600);
  // At 600 ms the second player starts anew, which replaces its first callback. At 1100 ms only
  // "one" is due; "other again" follows at 600 + 1000 = 1600 ms, within the tick that ends at 1700
  // ms.
  AnimationMgr::Play(&other->object(), "run", note("other again"), 1, 0);
  destroyNow(&gone->object());
  EXPECT_THAT(after(500), ElementsAre("one"));
  EXPECT_THAT(after(600), ElementsAre("other again"));
  AnimationMgr::Play(one, "run", note("one"), 1, 0);
  // Stopping withdraws the callback as well, so nothing is heard even after twice the length of
  // the clip.
  AnimationMgr::Stop(one, "run");
  EXPECT_THAT(after(2000), IsEmpty());
}

TEST_F(AnimationMgrTest, PosesAndStops) {
  ClipPlayer* hero = player({clip("run", 3), clip("jump", 2)});
  hero->setDefaultClip(hero->state("jump")->clip());
  // The result is the length of the clip that starts, here 2 for the default clip "jump". Two
  // steps of 0.25 s then bring the height to 0.5.
  EXPECT_EQ(AnimationMgr::PlayAnimation(&hero->object(), ""), 2);
  clock.step(0.25, 2);
  EXPECT_EQ(height(hero), 0.5);
  // The pose changes within the call, without a step of the clock, and "run" is not left enabled
  // by it.
  AnimationMgr::Reset(hero, "run");
  EXPECT_EQ(height(hero), 1);
  EXPECT_FALSE(hero->state("run")->enabled());
  AnimationMgr::Stop(&hero->object(), "");
  EXPECT_EQ(height(hero), 0);
  EXPECT_FALSE(hero->state("jump")->enabled());
  EXPECT_EQ(AnimationMgr::GetDuration(&hero->object(), "run"), 3);

  AnimationMgr::Play(hero, "", {}, 1, 0);
  log.expect("Error: Animation clipName is null: hero ");
  AnimationMgr::Play(hero, "fly", {}, 1, 0);
  EXPECT_EQ(AnimationMgr::GetDuration(hero, "fly"), 0);
  AnimationMgr::Stop(hero, "fly");
  // Play, GetDuration and Stop each report the unknown name once, which makes three equal
  // messages.
  for (int i = 0; i < 3; ++i) log.expect("Error: Animation clipName is not extist: hero fly");
  AnimationMgr::Play(player({}), "run", {}, 1, 0);
  log.expect("Error: 动画Clip为空");
  EXPECT_EQ(AnimationMgr::PlayAnimation(nullptr, "run"), 0);
  log.expect("Error: PlayAnimation failed!");
}

TEST_F(AnimationMgrTest, ShowsAStateAtOnce) {
  auto graph = make<StateGraph>();
  graph->layers = {{"Base", {{"run", clip("run", 3)}, {"jump", clip("jump", 2)}}, {}}};
  SceneObject* hero = SceneObject::create("hero");
  AnimatorMgr::SetToInitState(hero, "jump");
  log.expect("Error: AnimatorMgr SetToInitState error: Animator is null");
  auto* machine = hero->add<StateMachine>();
  machine->setGraph(graph);
  AnimatorMgr::SetToInitState(hero, "");
  log.expect("Error: AnimatorMgr SetToInitState error: initAnimatorState is null");
  clock.step(0.25);
  AnimatorMgr::SetToInitState(hero, "jump");
  // No step lies between the call and this check: the state must be entered within the call and
  // not in the next frame.
  EXPECT_EQ(machine->clips()[0]->name(), "jump");
}

TEST_F(AnimationMgrTest, FindsClipsByTheirNames) {
  ClipPlayer* hero = player({clip("hero_idle", 3), clip("Idle", 3)});
  ClipPlayer* shadow = player({clip("idle_1", 3)});
  shadow->transform().setParent(&hero->transform());
  // Disables the states while it lists them, so that each check sees only what the latest call has
  // enabled.
  auto playing = [&] {
    std::string names;
    for (auto* player : {hero, shadow}) {
      for (ClipState* state : player->states()) {
        if (state->enabled()) names += state->name() + " ";
        state->setEnabled(false);
      }
    }
    return names;
  };
  SceneObject* tree = &hero->object();
  AnimationMgr::PlayAllAnimationWithStr(tree, "idle");
  // The search reaches the child object, finds "idle" at any place in a name and heeds the case:
  // "hero_idle" and "idle_1" match, "Idle" does not.
  EXPECT_EQ(playing(), "hero_idle idle_1 ");
  AnimationMgr::PlayAllAnimationByStr(tree, "Idle");
  EXPECT_EQ(playing(), "Idle ");
  // Both names with an underscore are set to the time 2; sample() then applies it to the object
  // without a step of the clock.
  AnimationMgr::SetAnimationStateWithStr(tree, "_", 2);
  hero->sample();
  EXPECT_EQ(height(hero), 2);
  AnimationMgr::ResetAllAnimationWithStr(tree, "");
  EXPECT_EQ(height(hero), 2);
  AnimationMgr::ResetAllAnimationWithStr(tree, "idle");
  EXPECT_EQ(height(hero), 0);
  EXPECT_EQ(playing(), "");
  AnimationMgr::ResetAllAnimationWithStr(nullptr, "idle");
  log.expect("Error: ResetAllAnimationWithStr o is null!");
}

TEST_F(AnimationMgrTest, OfTwoLoadsTheLaterCounts) {
  Json list;
  for (const char* name : {"assets/a.anim", "assets/b.anim"}) {
    list[name + std::string(".assetbundle")]["assets"][0] = {{"name", name},
                                                             {"content", {{"length", 2}}}};
  }
  pack(list);
  ResourceManager::Instance()->Initialize(true);
  SceneObject* hero = SceneObject::create("hero");
  auto load = [&](const std::string& path) {
    AnimationMgr::Motor_LoadAnimationClip(hero, path, "me", [=, this](bool shown) {
      note(path + (shown ? " shown" : " skipped"))();
    });
  };
  // The first request is held back, so that the answers arrive in the opposite order of the
  // requests.
  LoadGate::hold("a.anim");
  load("assets/a.anim");
  load("assets/b.anim");
  step();
  LoadGate::release("a.anim");
  step();
  // The message names the path wanted last and then the one that came too late. The late request
  // still gets its callback, with false, and its clip is not added to the player.
  log.expect("Error: Motor_LoadAnimationClip skip assets/b.anim != assets/a.anim");
  EXPECT_THAT(heard, ElementsAre("assets/b.anim shown", "assets/a.anim skipped"));
  EXPECT_EQ(hero->get<ClipPlayer>()->clipCount(), 1);
  EXPECT_TRUE(hero->get<ClipPlayer>()->states()[0]->enabled());
}

}  // namespace
}  // namespace kvrn
