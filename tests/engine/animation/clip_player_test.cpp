#include "engine/animation/clip_player.h"

#include "animation_fixture.h"
#include "engine/render/renderer.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ClipPlayerTest : public AnimationTest {
 protected:
  static ClipPlayer* player(std::initializer_list<Ref<Clip>> clips, const std::string& name = "") {
    SceneObject* object = SceneObject::create(name);
    object->add<Puppet>();
    auto* player = object->add<ClipPlayer>();
    for (Clip* clip : clips) player->add(clip, clip->name());
    return player;
  }
};

TEST_F(ClipPlayerTest, SendsEachEventOncePerPassWhateverTheFrames) {
  struct Case {
    WrapMode mode;
    float speed;
    std::vector<std::string> events;  // in 2.25 s of a clip of 1 s
  };
  const std::vector<Case> cases = {
      {WrapMode::Once, 1, {"start", "middle", "end"}},
      {WrapMode::ClampForever, 1, {"start", "middle", "end"}},
      {WrapMode::Loop, 1, {"start", "middle", "end", "start", "middle", "end", "start"}},
      {WrapMode::PingPong, 1, {"start", "middle", "end", "end", "middle", "start", "start"}},
      {WrapMode::Once, -1, {"end", "middle", "start"}},
      {WrapMode::Loop, -1, {"end", "middle", "start", "end", "middle", "start", "end"}},
  };
  for (auto& [mode, speed, events] : cases) {
    for (int frames : {1, 3, 9, 72}) {
      SCOPED_TRACE(testing::Message() << "mode " << static_cast<int>(mode) << ", speed " << speed
                                      << ", frames " << frames);
      Ref<Clip> clip = moving(1);
      clip->addEvent({1, "note", "end"});
      clip->addEvent({0, "note", "start"});
      clip->addEvent({0.5, "note", "middle"});
      ClipPlayer* playing = player({clip});
      playing->state("move")->wrapMode = mode;
      playing->state("move")->speed = speed;
      EXPECT_TRUE(playing->play("move"));
      clock.step(2.25 / frames, frames);
      EXPECT_EQ(happened().take(), events);
      destroyNow(&playing->object());
    }
  }
}

TEST_F(ClipPlayerTest, PassesAnyNumberOfTimesInOneFrame) {
  Ref<Clip> clip = moving(1e-9f);
  clip->wrapMode = WrapMode::Loop;
  clip->addEvent({0, "note", "again"});
  SceneObject* object = SceneObject::create();
  object->add<Puppet>();
  auto* player = object->add<ClipPlayer>();
  player->add(clip, "a");
  player->play("a");
  clock.step(0.3);
  EXPECT_FALSE(happened().take().empty());
}

TEST_F(ClipPlayerTest, EndsAsItsWrapModeSays) {
  ClipPlayer* playing = player({moving(1)});
  ClipState* state = playing->state("move");

  // Once: the pose stays, the time returns.
  playing->play("move");
  clock.step(0.6, 2);
  EXPECT_EQ(x(playing), 1);
  EXPECT_EQ(state->time(), 0);
  EXPECT_FALSE(state->enabled());
  clock.step(0.6);
  EXPECT_EQ(x(playing), 1);

  // Backwards from time 0 it begins at the end.
  state->speed = -1;
  playing->play("move");
  clock.step(0.25);
  EXPECT_FLOAT_EQ(x(playing), 0.75);

  playing->setWrapMode(WrapMode::ClampForever);
  state->speed = 1;
  clock.step(5);
  EXPECT_EQ(state->time(), 1);
  EXPECT_TRUE(state->enabled());
}

TEST_F(ClipPlayerTest, WritesItsPoseEveryFrame) {
  ClipPlayer* playing = player({moving(1)});
  playing->setWrapMode(WrapMode::ClampForever);
  playing->object().get<Puppet>()->push = {1, 0, 0};
  playing->play("move");
  clock.step(2);
  for (int i = 0; i < 10; ++i) {
    clock.step(0.1);
    EXPECT_EQ(x(playing), 2);
  }
}

TEST_F(ClipPlayerTest, DrivesFieldsOfAllKinds) {
  auto clip = make<Clip>();
  clip->setName("all");
  auto add = [&](const char* path, const char* component, const char* field, float value) {
    clip->add({path, component, field, Curve({{1, value}})});
  };
  add("Child", "SceneObject", "activeSelf", 0);
  add("Child", "RectTransform", "anchoredPosition.y", 7);
  add("Child", "Transform", "localEuler.z", 90);
  add("Child", "Transform", "localScale.x", 2);
  add("", "Puppet", "size", 12.6);
  add("", "Puppet", "isLit", 1);
  add("", "Puppet", "tint.a", 0.5);
  add("Nobody", "Transform", "localScale.x", 1);
  add("", "Puppet", "weight", 1);

  ClipPlayer* playing = player({clip}, "Root");
  SceneObject* child = SceneObject::create("Child", &playing->transform());
  child->transform().makeRect().setAnchoredPosition({3, 4});
  playing->play("all");
  clock.step(0.1);

  auto* puppet = playing->object().get<Puppet>();
  EXPECT_FALSE(child->activeSelf());
  EXPECT_EQ(child->transform().rect()->anchoredPosition(), Vec2(3, 7));
  EXPECT_NEAR(child->transform().localEuler().z, 90, 1e-4);
  EXPECT_EQ(child->transform().localScale(), Vec3(2, 1, 1));
  EXPECT_EQ(puppet->size, 13);
  EXPECT_TRUE(puppet->isLit);
  EXPECT_EQ(puppet->tint, (Color{0, 0, 0, 0.5}));

  // What is missing is told once, not for each player.
  const std::vector<std::string> missing = {
      R"(Warning: The clip all can't drive "localScale.x" of "Nobody" below Root: )"
      R"(there is no object "Nobody")",
      R"(Warning: The clip all can't drive "weight" of "" below Root: there is nothing to drive)"};
  EXPECT_EQ(log.take(), missing);
  playing = player({clip}, "Root");
  SceneObject::create("Child", &playing->transform())->transform().makeRect();
  playing->play("all");
  clock.step(0.1);
  EXPECT_THAT(log.take(), IsEmpty());
}

// Shows a material that may change at any time, as graphics do.
class Poster final : public Component {
 public:
  static void describe(Class<Poster>& c) {
    c.name("Poster").base<Component>();
    c.property<&Poster::material, &Poster::setMaterial>();
  }
  Material* material() const { return material_; }
  void setMaterial(Material* material) { material_ = material; }

 private:
  Ref<Material> material_;
};

TEST_F(ClipPlayerTest, DrivesMaterialsAndBlendShapes) {
  auto clip = make<Clip>();
  clip->setName("look");
  clip->add({"", "Poster", "material._Clip", Curve::straight(0, 0, 4, 4)});
  clip->add({"", "MeshRenderer", "material._Color.a", Curve::straight(0, 0, 4, 4)});
  clip->add({"", "SkinnedMeshRenderer", "blendShapeWeights.Bend", Curve::straight(0, 0, 4, 400)});

  ClipPlayer* playing = player({clip});
  auto* poster = playing->object().add<Poster>();
  auto* renderer = playing->object().add<MeshRenderer>();
  auto* bent = playing->object().add<SkinnedMeshRenderer>();
  auto shared = make<Material>();
  shared->setColor("_Color", {0.5, 0.5, 0.5, 1});
  renderer->setMaterial(shared);
  auto mesh = make<Mesh>();
  mesh->blendShapes = {{"Twist"}, {"Bend"}};
  bent->setSharedMesh(mesh);

  poster->setMaterial(make<Material>());
  playing->play("look");
  clock.step(1);
  EXPECT_EQ(poster->material()->number("_Clip"), 1);
  poster->setMaterial(make<Material>());
  clock.step(1);
  EXPECT_EQ(poster->material()->number("_Clip"), 2);
  EXPECT_EQ(renderer->overrides.color("_Color"), (Color{0.5, 0.5, 0.5, 2}));
  EXPECT_EQ(shared->color("_Color").a, 1);
  EXPECT_EQ(bent->blendShapeWeight(1), 200);
}

TEST_F(ClipPlayerTest, EndsOnlyTheClipsOfItsLayer) {
  ClipPlayer* playing = player({moving(10, "a"), moving(10, "b"), moving(10, "c")});
  playing->state("b")->setTime(5);
  playing->state("c")->layer = 9;
  playing->state("c")->setTime(7);
  playing->play("a");
  playing->play("c");
  playing->play("b");
  EXPECT_FALSE(playing->state("a")->enabled());
  clock.step(1);
  EXPECT_EQ(x(playing), 8);  // the higher layer wins
  playing->stop("c");
  clock.step(1);
  EXPECT_EQ(x(playing), 7);
  EXPECT_FALSE(playing->play("d"));
}

TEST_F(ClipPlayerTest, SamplesAStoppedClip) {
  ClipPlayer* playing = player({moving(4)});
  playing->state("move")->setTime(3);
  playing->sample();
  EXPECT_EQ(x(playing), 3);
  clock.step(1);
  EXPECT_EQ(x(playing), 3);
}

TEST_F(ClipPlayerTest, WaitsForItsObjectToBecomeActive) {
  Ref<Clip> shared = moving(4);
  ClipPlayer* first = player({shared});
  ClipPlayer* second = player({shared});
  first->object().setActive(false);
  first->play("move");
  second->play("move");
  clock.step(1);
  first->object().setActive(true);
  clock.step(1);
  EXPECT_EQ(x(first), 1);
  EXPECT_EQ(x(second), 2);
}

TEST_F(ClipPlayerTest, RestartsItsDefaultClipAtEachActivation) {
  ClipPlayer* playing = player({moving(10, "other")});
  playing->setDefaultClip(moving(10, "default"));
  EXPECT_EQ(playing->clipCount(), 2);
  auto showAgain = [&] {
    playing->object().setActive(false);
    playing->object().setActive(true);
  };
  showAgain();
  clock.step(3);
  showAgain();
  clock.step(1);
  EXPECT_EQ(x(playing), 1);

  playing->object().setActive(false);
  playing->state("other")->setTime(5);
  playing->play("other");
  playing->object().setActive(true);
  clock.step(1);
  EXPECT_EQ(x(playing), 6);
}

TEST_F(ClipPlayerTest, LetsEventsStopRestartAndDestroy) {
  Ref<Clip> clip = moving(1);
  clip->addEvent({0.25, "act"});
  clip->addEvent({0.5, "note", "later"});
  ClipPlayer* playing = player({clip});
  auto* puppet = playing->object().get<Puppet>();

  puppet->action = [&] { playing->stop(); };
  playing->play("move");
  clock.step(1);
  EXPECT_THAT(happened().take(), IsEmpty());

  int calls = 0;
  puppet->action = [&] {
    if (++calls == 2) throw std::runtime_error("failed");
    playing->stop();
    playing->play("move");
  };
  playing->play("move");
  clock.step(1, 2);
  EXPECT_THAT(happened().take(), ElementsAre("later"));
  log.expect("failed");

  puppet->action = [&] { destroyNow(&playing->object()); };
  playing->play("move");
  clock.step(1);
  EXPECT_THAT(happened().take(), IsEmpty());
}

TEST_F(ClipPlayerTest, FadesFromThePoseThatItFinds) {
  auto turning = [](float degrees) {
    auto clip = make<Clip>();
    clip->setName("turn");
    clip->add({"", "Transform", "localEuler.z", Curve({{0, degrees}, {9, degrees}})});
    return clip;
  };
  ClipPlayer* playing = player({turning(-10)});
  playing->transform().setLocalEuler({0, 0, 30});
  playing->crossFade("turn", 1);
  clock.step(0.5);
  EXPECT_NEAR(playing->transform().localEuler().z, 10, 1e-3);
  clock.step(0.5);
  EXPECT_NEAR(playing->transform().localEuler().z, 350, 1e-3);
}

}  // namespace
}  // namespace engine
