#include "media/timeline_script_object.h"

#include <gtest/gtest.h>

#include "engine/animation/state_machine.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/scene/life_cycle.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

TEST(TimelineScriptObject, BindsWhatItsTimelinePlaysOn) {
  CapturedLog log;
  TestClock clock;
  auto bundles = packBundles(parseJson(R"({"a": {"assets": [
    {"name": "Slide.anim", "content": {
      "curves": [{"component": "Transform", "field": "localPosition.x",
                  "curve": {"keys": [[0, 0, 0, 4], [1, 4, 4]]}}]}},
    {"name": "Show.asset", "content": {"type": "TimelineScriptObject", "m_WrapMode": "Loop",
      "m_Playable": {"type": "Timeline", "tracks": [
        {"type": "AnimationTrack", "name": "Door", "clips": [{"duration": 1,
          "asset": {"type": "AnimationClipAsset", "clip": {"asset": "Slide.anim"}}}]},
        {"type": "AnimationTrack", "name": "Spare"}]},
      "m_ObjLst": [{"Key": {"part": "Door"}, "NodePath": "House/Door"},
                   {"Key": {"part": "Spare"}, "NodePath": "-"}],
      "m_ExpLst": [{"Name": "self"}, {"Name": "lost", "NodePath": "House/Roof"}]}}]}})"));
  auto* asset = Bundle::open(bundles.at("a"))->load<TimelineScriptObject>("Show.asset");
  ASSERT_TRUE(asset);

  SceneObject* stage = SceneObject::create("Stage");
  SceneObject* house = SceneObject::create("House", &stage->transform());
  SceneObject* door = SceneObject::create("Door", &house->transform());
  asset->Restore(nullptr);
  asset->Restore(stage);
  EXPECT_FALSE(door->get<StateMachine>());  // there was no director
  asset->RestoreForEditor(stage);
  auto* director = stage->get<Director>();
  EXPECT_EQ(director->wrapMode, Director::WrapMode::Loop);
  EXPECT_EQ(director->binding(asset->m_Playable->tracks.at(1)), nullptr);
  EXPECT_EQ(director->reference("self"), stage);
  EXPECT_EQ(director->reference("lost"), nullptr);
  EXPECT_TRUE(door->get<StateMachine>());
  clock.step(0.5, 2);
  EXPECT_EQ(door->transform().localPosition().x, 2);
  LifeCycle::destroyAll();
}

}  // namespace
}  // namespace kvrn
