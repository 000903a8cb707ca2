/*
 * Runs four kinds of animation side by side on one object: a clip player, a state machine, a
 * director and a skeleton. Once they are set up, the clock is stepped twice by the same amount,
 * and the second run must not allocate any memory.
 */
#include "animation_fixture.h"
#include "engine/animation/animation_track.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/director.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "support/allocations.h"

namespace engine {
namespace {

TEST_F(AnimationTest, RunsWithoutTakingMemory) {
  Ref<Clip> clip = moving(1);
  clip->wrapMode = WrapMode::Loop;
  SceneObject* object = SceneObject::create();
  object->add<Puppet>();

  auto* player = object->add<ClipPlayer>();
  player->add(clip, "a");
  player->add(clip, "b");
  player->state("b")->layer = 1;
  player->play("a");
  player->play("b");

  auto graph = make<StateGraph>();
  graph->parameters = {{"on"}};
  graph->layers = {{"Base", {{"A", clip}, {"B", clip}}, {{"A", "B", {{"on"}}}}}};
  object->add<StateMachine>()->setGraph(graph);

  auto asset = make<AnimationClipAsset>();
  asset->clip = clip;
  auto track = make<AnimationTrack>();
  track->clips = {{0, 100, 1, asset}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  auto* director = object->add<Director>();
  director->setBinding(track, object);
  director->play(timeline);

  auto data = make<SkeletonData>();
  data->bones = {{"arm"}};
  data->pictures = {{"arm"}};
  data->animations = {
      {"wave", 1, {}, {{"arm", BoneCurve::Value::Rotation, Curve::straight(0, 0, 1, 90)}}}};
  // The data is built in code here, so it is told by hand that its fields are complete, before the
  // skeleton receives it.
  data->onLoaded();
  auto* skeleton = object->add<WorldSkeleton>();
  skeleton->setData(data);
  skeleton->tracks()->set(0, "wave", true);

  // This run stays outside the count, so that memory taken once on first use does not spoil the
  // result.
  clock.step(0.03, 100);
  EXPECT_EQ(allocationsDuring([&] { clock.step(0.03, 100); }), 0);
}

}  // namespace
}  // namespace engine
