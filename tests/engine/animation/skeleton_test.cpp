/*
 * Checks how skeletons play animations, tell events and fill meshes, in the world, on a canvas and
 * behind a state machine. Most of it rests on the small skeleton from arm(), whose second bone
 * turns in straight lines, so that an expected angle can be worked out from the time. Tests move
 * time either with clock.step(), which runs whole frames, or with advance() on one skeleton, which
 * moves just that one. Data has to be set before tracks() can be used, and the animation and skin
 * to start with are picked up when the data is set.
 */
#include <fmt/format.h>

#include "animation_fixture.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/render/camera.h"
#include "engine/scene/renewal.h"
#include "support/screen.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SkeletonTest : public AnimationTest {
 protected:
  // An arm of length 2 that "enter" raises within a second and "idle" waves about; gloves or none.
  static Ref<SkeletonData> arm() {
    auto data = make<SkeletonData>();
    data->bones = {{"root"}, {"arm", "root", {1, 0}}};
    data->pictures = {{"arm", "", {1, 0}, 0, {2, 1}}, {"arm", "gloves", {2, 0}}};
    data->skins = {"gloves"};
    data->events = {"clap"};
    data->animations = {
        {"enter", 1, {}, {{"arm", BoneCurve::Value::Rotation, Curve::straight(0, 0, 1, 90)}}},
        {"idle",
         0.5,
         {{0.25, "clap"}, {0, "swing"}},
         {{"arm", BoneCurve::Value::Rotation, Curve::straight(0, 90, 0.5, 0)}}}};
    data->atlases = {{make<Material>()}};
    // Has to follow once the fields are filled, and again when a test changes them afterwards.
    data->onLoaded();
    return data;
  }

  static WorldSkeleton* skeleton(Ref<SkeletonData> data) {
    auto* skeleton = SceneObject::create()->add<WorldSkeleton>();
    skeleton->setData(data);
    return skeleton;
  }

  // Notes when entries complete and end.
  void watch(TrackEntry* entry) {
    auto note = [&](const char* what) {
      // The listener outlives this call, so it copies the pointer to the literal instead of
      // referring to a local.
      return [this, what](TrackEntry& entry) {
        happened().add(fmt::format("{} {} at {:.2f}", entry.name(), what, seconds));
      };
    };
    entry->completed.add(note("completes"));
    entry->ended.add(note("ends"));
  }
  void step(double frame, int frames) {
    for (; frames > 0; --frames) {
      // Counted up first, so that a listener called during the frame notes the time at which that
      // frame ends.
      seconds += frame;
      clock.step(frame);
    }
  }
  double seconds = 0;
};

TEST_F(SkeletonTest, PlaysAnewInTheNextUseOfItsObject) {
  const Ref<SceneObject> source = SceneObject::createTemplate("Star");
  auto* authored = source->add<WorldSkeleton>();
  authored->setAnimation("idle");
  authored->setData(arm());
  auto* onCanvas = SceneObject::create("Flat", &source->transform())->add<CanvasSkeleton>();
  onCanvas->setStartingAnimation("idle");
  onCanvas->setData(arm());

  const Ref<SceneObject> used = copy(source);
  // Both skeletons are led away from their configured "idle", so that renewal has something to
  // undo.
  used->get<WorldSkeleton>()->tracks()->set(0, "enter", true);
  used->getBelow<CanvasSkeleton>()->tracks()->set(0, "enter", true);
  clock.step(0.1);
  used->setActive(false);
  ASSERT_TRUE(renew(*used, *source));
  used->setActive(true);
  // The fresh copy is the measure. Were "enter" left running, it would stand at 0.1 + 0.25 s and
  // 31.5 degrees, against 45 for "idle" at 0.25 s.
  const Ref<SceneObject> fresh = copy(source);
  clock.step(0.25);
  auto turned = [](auto* skeleton) { return skeleton->skeleton()->bones[1].rotation; };
  EXPECT_EQ(turned(used->get<WorldSkeleton>()), turned(fresh->get<WorldSkeleton>()));
  EXPECT_EQ(turned(used->getBelow<CanvasSkeleton>()), turned(fresh->getBelow<CanvasSkeleton>()));
}

TEST_F(SkeletonTest, QueuesAnimations) {
  for (double frame : {0.05, 0.6}) {
    SCOPED_TRACE(frame);
    seconds = 0;
    WorldSkeleton* arm = skeleton(this->arm());
    SkeletonTracks* tracks = arm->tracks();
    watch(tracks->set(0, "enter", false));
    // The delay counts from the end of "enter": 1 + 0.2 = 1.2 seconds.
    TrackEntry* idle = tracks->add(0, "idle", true, 0.2);
    watch(idle);
    // Rounded, as a quotient just below 36 would otherwise be cut to 35 frames. The result is 36
    // frames of 0.05 s or 3 of 0.6 s.
    step(frame, static_cast<int>(std::round(1.8 / frame)));
    // It began at 1.2 s.
    EXPECT_NEAR(idle->time(), 0.6, 1e-5);
    auto events = happened().take();
    ASSERT_EQ(events.size(), 3);
    // An event is told in the frame that passes it. With frames of 0.6 s, which end at 0.6, 1.2
    // and 1.8, the completion at 1.0 is told at 1.2 and that of "idle" at 1.7 is told at 1.8. How
    // far "idle" has come does not depend on the frame length.
    EXPECT_EQ(events[0], frame < 0.1 ? "enter completes at 1.00" : "enter completes at 1.20");
    EXPECT_EQ(events[1], "enter ends at 1.20");
    EXPECT_EQ(events[2], frame < 0.1 ? "idle completes at 1.70" : "idle completes at 1.80");

    // Replacing an entry ends the old one inside the call, without waiting for a step.
    tracks->set(0, "enter", false);
    EXPECT_EQ(happened().take().size(), 1);  // idle ends
    destroyNow(&arm->object());
  }
}

TEST_F(SkeletonTest, TellsEventsAndCompletionsInOrder) {
  WorldSkeleton* arm = skeleton(this->arm());
  SkeletonTracks* tracks = arm->tracks();
  tracks->event.add([](TrackEntry&, const std::string& name) { happened().add(name); });
  tracks->completed.add([&](TrackEntry& entry) {
    happened().add(entry.name());
    // True at the second completion, at 1.0, and not at the first, at 0.5. Although 5 seconds hold
    // ten passes of "idle", the change made here cuts off the other eight, and "enter" does not
    // complete within the rest of that time.
    if (entry.time() > 0.9) tracks->set(0, "enter", false);
  });
  tracks->set(0, "idle", true);
  arm->advance(5);
  EXPECT_THAT(happened().take(), ElementsAre("swing", "clap", "idle", "swing", "clap", "idle"));
  EXPECT_THROW(tracks->set(0, "leave", false), std::invalid_argument);
}

TEST_F(SkeletonTest, HoldsItsLastPoseInSilence) {
  WorldSkeleton* arm = skeleton(this->arm());
  arm->tracks()->event.add([](TrackEntry&, const std::string& name) { happened().add(name); });
  arm->tracks()->set(0, "idle", false);
  // Two seconds are four lengths of "idle"; without looping, each event is still told only once.
  for (int i = 0; i < 20; ++i) arm->advance(0.1);
  EXPECT_THAT(happened().take(), ElementsAre("swing", "clap"));
}

TEST_F(SkeletonTest, MayGetOtherDataFromWhatItTells) {
  for (bool atEvent : {true, false}) {
    WorldSkeleton* arm = skeleton(this->arm());
    // Replaces the data while advance() is still working on the old entry. The other events and
    // passes due in those 5 seconds belong to that entry and must no longer be told, hence a
    // single "replaced".
    auto replace = [&] {
      happened().add("replaced");
      arm->setData(this->arm());
    };
    TrackEntry* entry = arm->tracks()->set(0, "idle", true);
    if (atEvent)
      arm->tracks()->event.add([&](TrackEntry&, const std::string&) { replace(); });
    else
      entry->completed.add([&](TrackEntry&) { replace(); });
    arm->advance(5);
    EXPECT_THAT(happened().take(), ElementsAre("replaced"));
    destroyNow(&arm->object());
  }
}

TEST_F(SkeletonTest, TakesAnimationsWithoutLengthAsPoses) {
  Ref<SkeletonData> data = this->arm();
  // Above zero, yet so small that 1 divided by it overflows a float, and a loop over its passes
  // would hardly end. The pose at the start, 90 degrees, is expected instead.
  data->animations[1].duration = 1e-40f;
  data->onLoaded();
  WorldSkeleton* arm = skeleton(data);
  arm->tracks()->set(0, "idle", true);
  arm->advance(1);
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 90);
}

TEST_F(SkeletonTest, StartsWhatItIsConfiguredFor) {
  WorldSkeleton* arm = SceneObject::create()->add<WorldSkeleton>();
  EXPECT_FALSE(arm->tracks());
  // Keeps frames out of it: advance() works on an inactive object too.
  arm->object().setActive(false);
  arm->setAnimation("idle");
  arm->setLoops(true);
  arm->setData(this->arm());
  ASSERT_TRUE(arm->tracks());
  arm->advance(0.5);
  // A looping "idle" is back at its start after 0.5 s, at 90 degrees. Without the loop it would
  // hold its end at 0.
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 90);

  // A new name alone changes nothing; new data does.
  arm->setAnimation("enter");
  arm->advance(0.25);
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 45);
  arm->setData(this->arm());
  arm->advance(0.1);
  // The new data starts "enter" from 0, and 0.1 s of it make 9 degrees.
  EXPECT_NEAR(arm->skeleton()->bones[1].rotation, 9, 1e-4);

  arm->tracks()->setEmpty(0);
  arm->advance(0.1);
  // With nothing left on the track, the bone returns to its rotation at rest.
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 0);
}

TEST_F(SkeletonTest, TakesOverWithinTheMixTime) {
  WorldSkeleton* arm = skeleton(this->arm());
  arm->skeleton()->bones[1].rotation = -30;
  arm->tracks()->defaultMix = 0.5;
  arm->tracks()->set(0, "idle", false);
  arm->advance(0.25);
  // Half of the mix time is over, so the old angle of -30 and the 45 of "idle" count equally,
  // which makes 7.5. After the full 0.5 s only "idle" counts, and it has reached 0.
  EXPECT_NEAR(arm->skeleton()->bones[1].rotation, (-30 + 45) / 2., 1e-4);
  arm->advance(0.25);
  EXPECT_NEAR(arm->skeleton()->bones[1].rotation, 0, 1e-4);
}

TEST_F(SkeletonTest, FillsTheMeshOfItsRenderer) {
  WorldSkeleton* arm = skeleton(this->arm());
  Material* source = arm->data()->primaryMaterial();
  int rebuilt = 0;
  arm->meshRebuilt.add([&] { ++rebuilt; });
  arm->tracks()->set(0, "enter", false);
  arm->skeleton()->scaleX = -1;
  clock.step(1);
  EXPECT_EQ(rebuilt, 1);

  // Held across the next rebuild on purpose: the skeleton must refill this mesh and not put
  // another in its place.
  const Mesh& mesh = *arm->object().get<MeshHolder>()->mesh;
  ASSERT_EQ(mesh.geometry.vertices.size(), 4);
  ASSERT_EQ(mesh.geometry.indices.size(), 6);
  // The arm stands upright on its shoulder, which the flip has put at -1.
  EXPECT_NEAR(mesh.bounds.min.x, -1.5, 1e-5);
  EXPECT_NEAR(mesh.bounds.max.x, -0.5, 1e-5);
  EXPECT_NEAR(mesh.bounds.max.y, 2, 1e-5);

  arm->skeleton()->setSkin("gloves");
  EXPECT_THROW(arm->skeleton()->setSkin("boots"), std::invalid_argument);
  // A step of no length rebuilds the mesh without moving the animation. The gloves add a second
  // quad to the 4 vertices of the arm.
  clock.step(0);
  EXPECT_EQ(mesh.geometry.vertices.size(), 8);

  auto* renderer = arm->object().get<MeshRenderer>();
  EXPECT_EQ(renderer->sharedMaterial(), source);
  auto replacement = make<Material>();
  arm->replaceMaterial(source, replacement);
  EXPECT_EQ(renderer->sharedMaterial(), replacement);
}

TEST_F(SkeletonTest, IsSeenFromBothSides) {
  Screen screen(100, 100);
  auto* camera = SceneObject::create()->add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 5;
  camera->transform().setPosition({0, 0, -10});
  WorldSkeleton* arm = skeleton(this->arm());
  auto material = arm->data()->primaryMaterial();
  material->setShader(Shader::find("Textured"));
  material->setMainColor({1, 0, 0, 1});
  // A negative scale reverses the winding of the triangles, so a renderer that leaves out back
  // faces would show nothing for the second side. With 10 units over 100 pixels, 20 pixels from
  // the centre is x = 2, the middle of the arm at rest.
  for (float side : {1.f, -1.f}) {
    arm->skeleton()->scaleX = side;
    clock.step(0.1);
    EXPECT_EQ(screen.pixel(50 + static_cast<int>(side) * 20, 50), (Color32{255, 0, 0}));
    EXPECT_NE(screen.pixel(50 - static_cast<int>(side) * 20, 50), (Color32{255, 0, 0}));
  }
}

TEST_F(SkeletonTest, DrawsOnACanvas) {
  SceneObject* canvas = SceneObject::create();
  canvas->add<Canvas>();
  auto* arm = SceneObject::create("", &canvas->transform())->add<CanvasSkeleton>();
  arm->setStartingAnimation("enter");
  arm->setInitialSkin("gloves");
  arm->setData(this->arm());
  arm->setColor({1, 0, 0, 0.5});
  clock.step(0.5);
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 45);
  arm->isFrozen = true;
  clock.step(0.5);
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 45);
  const Triangles& mesh = arm->object().get<DrawSlot>()->mesh();
  ASSERT_EQ(mesh.vertices.size(), 8);  // with its gloves
  // Half opacity is 127.5 of 255 and is rounded up.
  EXPECT_EQ(mesh.vertices[0].color, (Color32{255, 0, 0, 128}));
}

TEST_F(SkeletonTest, FollowsAStateMachine) {
  // The name ties the clip to the animation, but the lengths differ, 2 seconds against 1. The
  // skeleton follows the share of the clip that has passed: 1 s is half of it and gives 45
  // degrees, and 0.5 s after the restart is a quarter and gives 22.5.
  Ref<Clip> clip = moving(2, "enter");
  auto graph = make<StateGraph>();
  graph->layers = {{"", {{"A", clip}}}};
  auto* arm = SceneObject::create()->add<AnimatorSkeleton>();
  arm->setData(this->arm());
  auto* machine = arm->object().add<StateMachine>();
  machine->setGraph(graph);
  clock.step(1);
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 45);
  machine->play("A");
  // The machine goes first, since the skeleton reads the state that it finds there.
  machine->update(0.5);
  arm->update();
  EXPECT_EQ(arm->skeleton()->bones[1].rotation, 22.5);
}

TEST_F(SkeletonTest, GoOnInTheOrderOfTheirCreation) {
  for (bool canvasFirst : {true, false}) {
    SCOPED_TRACE(canvasFirst);
    TrackEntry* flat = nullptr;
    auto addFlat = [&] {
      auto* onCanvas = SceneObject::create()->add<CanvasSkeleton>();
      onCanvas->setData(arm());
      flat = onCanvas->tracks()->set(0, "enter", false);
    };
    if (canvasFirst) addFlat();
    WorldSkeleton* solid = skeleton(arm());
    if (!canvasFirst) addFlat();
    float seen = -1;
    solid->meshRebuilt.add([&] { seen = flat->time(); });
    clock.step(0.1);
    // The listener runs while the world skeleton is updated. It sees the 0.1 s only if the canvas
    // skeleton, being older, had its turn before.
    EXPECT_FLOAT_EQ(seen, canvasFirst ? 0.1f : 0.f);
    // The skeletons live on into the next round, while the listener refers to locals of this one.
    solid->meshRebuilt.clear();
  }
}

TEST_F(SkeletonTest, IgnoreCurvesOfUnknownValues) {
  auto data = arm();
  // A number outside the enumeration. As a rotation, the curve would give 90 at time 1.
  data->animations[0].curves[0].value = BoneCurve::Value(70);
  auto skeleton = make<Skeleton>(data);
  skeleton->pose(data->animations[0], 1);
  EXPECT_EQ(skeleton->bones[1].rotation, 0);
}

}  // namespace
}  // namespace engine
