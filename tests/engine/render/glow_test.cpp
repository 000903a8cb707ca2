// What shines, outlines and shakes beside a camera.
#include <gmock/gmock.h>

#include "engine/render/camera_shaker.h"
#include "engine/render/renderer.h"
#include "engine/render/supplied_effects.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::Each;
using testing::ElementsAre;

// Members are built in the order they are declared, so the log, the clock and the screen exist
// before the camera's object is created.
struct GlowTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  Screen screen{160, 160};
  Camera* camera = SceneObject::create("Camera")->add<Camera>();

  GlowTest() {
    camera->orthographic = true;
    // The size is half the height of the view: 16 units fill 160 pixels.
    camera->orthographicSize = 8;  // a unit takes 10 pixels
    camera->clearKind = ClearKind::Color;
    camera->clearColor = kBlack;
    camera->transform().setPosition({0, 0, -10});
  }

  // In the middle, 4 units wide.
  MeshRenderer* addSquare() {
    // Corners at -2 and 2 land on pixels 60 and 100, so pixel 57, which the tests read, lies just
    // outside the left edge.
    auto mesh = make<Mesh>();
    for (Vec2 corner : {Vec2(-2, -2), Vec2(-2, 2), Vec2(2, 2), Vec2(2, -2)}) {
      mesh->geometry.vertices.push_back({.position = Vec3(corner, 0)});
    }
    mesh->addPart({0, 1, 2, 2, 3, 0});
    mesh->changed();
    auto* square = SceneObject::create("Square")->add<MeshRenderer>();
    square->object().get<MeshHolder>()->mesh = mesh;
    square->setMaterial(make<Material>(Shader::find("Textured")));
    return square;
  }
};

TEST_F(GlowTest, BlursInAPyramidThatEndsAtOnePixel) {
  std::vector<std::pair<int, float>> passes;  // and the widths that they draw
  // The listener writes to a local list, so it has to be removed before the test returns.
  auto listener = screenPasses.add(
      [&](const ScreenPass& pass) { passes.emplace_back(pass.pass, pass.destinationSize.x); });
  auto source = make<TargetTexture>(48, 48);
  auto draw = [&](int levels) {
    passes.clear();
    auto material = make<Material>(Shader::find("Glow"));
    drawGlow(*source, nullptr, *material, {0.25f, 1, 1, levels});
    return passes;
  };
  using Pass = std::pair<int, float>;
  // Even a negative number of levels leaves the first pass, 48 / 4 = 12 wide, and the last one
  // onto the screen.
  EXPECT_THAT(draw(-3), ElementsAre(Pass(0, 12), Pass(3, 160)));
  EXPECT_THAT(draw(2), ElementsAre(Pass(0, 12), Pass(1, 6), Pass(2, 12), Pass(3, 160)));
  // Halving rounds down, 12, 6, 3, 1, and stops at 1 however many levels are asked for. The way up
  // doubles the width just drawn, so it gives 2, 4 and 8 and not 3, 6 and 12.
  EXPECT_THAT(draw(1000), ElementsAre(Pass(0, 12), Pass(1, 6), Pass(1, 3), Pass(1, 1), Pass(2, 2),
                                      Pass(2, 4), Pass(2, 8), Pass(3, 160)));
  EXPECT_EQ(TargetPool::takenCount(), 0);
  screenPasses.remove(listener);
}

TEST_F(GlowTest, BrightThingsShineAroundThem) {
  addSquare();
  auto* bloom = camera->object().add<BloomEffect>();
  clock.step(0.1);
  const int near = screen.pixel(57, 80).r, far = screen.pixel(5, 80).r;
  EXPECT_GT(near, 10);
  EXPECT_LT(far, 3);
  EXPECT_EQ(screen.pixel(80, 80).r, 255);
  // The white square is no brighter than 1, so nothing is left to shine.
  bloom->threshold = 1;
  clock.step(0.1);
  EXPECT_EQ(screen.pixel(57, 80).r, 0);
}

TEST_F(GlowTest, AnOutlineShinesAroundOneLayerAlone) {
  auto* square = addSquare();
  // Without red in the square, red pixels can only come from the outline.
  square->sharedMaterial()->setMainColor({0, 0, 1, 1});
  auto* outline = camera->object().add<OutlineLight>();
  outline->show();
  EXPECT_FALSE(outline->enabled());  // none may be
  // This is static and outlives the test, so it is set back at the end.
  OutlineLight::mIsOpen = true;
  outline->show();
  outline->color = {1, 0, 0, 1};
  outline->layer = "UI";
  clock.step(0.1);
  EXPECT_EQ(screen.pixel(57, 80).r, 0);
  square->object().setLayer(layerNumber("UI"));
  clock.step(0.1);
  EXPECT_GT(screen.pixel(57, 80).r, 50);
  EXPECT_EQ(screen.pixel(80, 80).r, 0);
  EXPECT_EQ(screen.pixel(80, 80).b, 255);
  outline->hide();
  clock.step(0.1);
  EXPECT_EQ(screen.pixel(57, 80).r, 0);
  OutlineLight::mIsOpen = false;
}

// Notes where the camera draws from.
struct Witness final : Component {
  static void describe(Class<Witness>& c) { c.name("Witness").base<Component>(); }
  std::vector<Vec3> seen;
  // Kept for onDestroyed, because the callback holds a pointer to this component.
  ListenerId listener = 0;
  void onCreated() override {
    listener = Camera::rendered.add(
        [this](Camera* camera) { seen.push_back(camera->transform().position()); });
  }
  void onDestroyed() override { Camera::rendered.remove(listener); }
};

TEST_F(GlowTest, CamerasShakeOnlyWhileTheyDraw) {
  auto* witness = SceneObject::create()->add<Witness>();
  camera->object().add<CameraShaker>();
  const Vec3 rest = camera->transform().position();
  // Fading takes 0.1 + 0.5 = 0.6 seconds. Eleven steps of 0.05 end at 0.55, still within the
  // shake, and the five after them run past its end.
  CameraShaker::shake({.magnitude = 2,
                       .roughness = 10,
                       .fadeIn = 0.1f,
                       .fadeOut = 0.5f,
                       .positionInfluence = {1, 0, 0}});
  clock.step(0.05, 11);
  // The offset is gone again once a frame is drawn, so only a listener called during drawing can
  // see it.
  EXPECT_EQ(camera->transform().position(), rest);
  float widest = 0;
  for (Vec3 place : witness->seen) {
    EXPECT_EQ(place.y, rest.y);
    widest = std::max(widest, std::abs(place.x - rest.x));
  }
  // A magnitude of 2 is the full swing, at most 1 to either side.
  EXPECT_GT(widest, 0.1f);
  EXPECT_LE(widest, 1);
  witness->seen.clear();
  clock.step(0.05, 5);
  EXPECT_THAT(witness->seen, Each(rest));
}

}  // namespace
}  // namespace engine
