#include "animation_fixture.h"
#include "engine/animation/animation_track.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/director.h"
#include "engine/animation/skeleton_data.h"
#include "engine/animation/state_machine.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"

namespace engine {
namespace {

class Greeting final : public StateBehaviour {
 public:
  static void describe(Class<Greeting>& c) {
    c.name("Greeting").base<StateBehaviour>();
    c.field<&Greeting::text>();
  }
  std::string text;
  void onEntered(StateMachine&, const StateInfo&) override { happened().add(text); }
};

// The files that content is written in.
TEST_F(AnimationTest, ReadsItsAssets) {
  auto bundles = packBundles(parseJson(R"({"a": {"assets": [
    {"name": "Slide.anim", "content": {"wrapMode": "ClampForever",
      "curves": [{"component": "Transform", "field": "localPosition.x",
                  "curve": {"keys": [[0, 0, 0, 4], [1, 4, 4]]}}],
      "events": [{"time": 1, "method": "note", "text": "there"}]}},
    {"name": "Door.controller", "content": {
      "parameters": [{"name": "open", "kind": "Trigger"}],
      "layers": [{"name": "Base",
        "states": [{"name": "Closed"},
                   {"name": "Open", "clip": {"asset": "Slide.anim"},
                    "behaviours": [{"type": "Greeting", "text": "hello"}]}],
        "transitions": [{"from": "Closed", "to": "Open", "conditions": [{"parameter": "open"}]}]}]}},
    {"name": "Show.asset", "content": {"type": "Timeline", "tracks": [
      {"type": "AnimationTrack", "name": "Door", "clips": [
        {"start": 1, "duration": 1,
         "asset": {"type": "AnimationClipAsset", "clip": {"asset": "Slide.anim"}}}]}]}},
    {"name": "Arm.asset", "content": {"type": "SkeletonData",
      "bones": [{"name": "arm"}],
      "animations": [{"name": "wave", "duration": 1, "curves": [
        {"bone": "arm", "value": "rotation", "curve": {"keys": [[0, 0], [1, 90]]}}]}]}},
    {"name": "Door.prefab", "content": {"components": [
      {"type": "Puppet"},
      {"type": "StateMachine", "graph": {"asset": "Door.controller"}},
      {"type": "ClipPlayer", "defaultClip": {"asset": "Slide.anim"}, "playsAutomatically": false},
      {"type": "Director", "timeline": {"asset": "Show.asset"}, "wrapMode": "Hold",
       "bindings": [{"track": "Door", "object": {"object": ""}}]}]}}]}})"));
  Bundle* bundle = Bundle::open(bundles.at("a"));
  SceneObject* door = copy(bundle->load<SceneObject>("Door.prefab"));

  auto* machine = door->get<StateMachine>();
  machine->setTrigger("open");
  clock.step(0.5, 3);
  EXPECT_EQ(x(machine), 4);
  EXPECT_THAT(happened().take(), testing::ElementsAre("hello", "there"));
  machine->setGraph(nullptr);

  auto* player = door->get<ClipPlayer>();
  EXPECT_EQ(player->state("Slide")->wrapMode, WrapMode::ClampForever);
  EXPECT_TRUE(player->play());
  clock.step(0.25);
  EXPECT_EQ(x(player), 1);
  player->stop();

  auto* director = door->get<Director>();
  director->setTime(1.5);
  director->evaluate();
  EXPECT_EQ(x(director), 2);

  auto* arm = bundle->load<SkeletonData>("Arm.asset");
  ASSERT_TRUE(arm);
  EXPECT_EQ(arm->animation("wave")->curves[0].curve.evaluate(0.5), 45);
}

}  // namespace
}  // namespace engine
