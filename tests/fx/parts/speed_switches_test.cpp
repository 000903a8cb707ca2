/*
 * Checks that a component found through ISceneSpeedUp plays its clip forwards on SpeedFast and
 * backwards on SpeedReset, read from the position that the clip moves.
 */
#include "fx/parts/speed_switches.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

TEST(SpeedSwitches, PlayAClipForwardsAndBackAgain) {
  CapturedLog log;
  TestClock clock;
  SceneObject* object = SceneObject::create("Lamp");
  auto* player = object->add<ClipPlayer>();
  auto clip = make<Clip>();
  // The position is ten times the clip's time in seconds.
  clip->add({"", "Transform", "localPosition.x", Curve::straight(0, 0, 1, 10)});
  player->add(clip, "Fast");
  auto* lamp = object->add<AnimationSpeepUp>();
  lamp->Animation = player;
  lamp->ClipName = "Fast";

  auto switches = object->getAll(classOf<ISceneSpeedUp>());  // as the scene's speed-up finds them
  ASSERT_EQ(switches.size(), 1u);
  auto* speed = cast<ISceneSpeedUp>(switches[0]);
  speed->SpeedReset();
  EXPECT_FALSE(player->state("Fast")->enabled());
  speed->SpeedFast();
  clock.step(0.5);
  // A repeated call must not start over: 0.5 + 0.25 seconds give 7.5, a restart would give 2.5.
  speed->SpeedFast();
  clock.step(0.25);
  EXPECT_FLOAT_EQ(object->transform().localPosition().x, 7.5f);
  clock.step(1);
  EXPECT_FLOAT_EQ(object->transform().localPosition().x, 10);
  // Playing back begins at the end, so 0.25 seconds later the clip is at 0.75.
  speed->SpeedReset();
  clock.step(0.25);
  EXPECT_FLOAT_EQ(object->transform().localPosition().x, 7.5f);
  clock.step(1);
  EXPECT_FLOAT_EQ(object->transform().localPosition().x, 0);
}

}  // namespace
}  // namespace kvrn
