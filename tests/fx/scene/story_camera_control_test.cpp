/*
 * Moves a story camera by touches, jumps and tweens under a test clock and reads back where it
 * stands. The fixture puts the control on a pivot, and the tests feed one finger to Input and step
 * the clock, so each touch phase gets a frame of its own. By default the state is an angle from
 * -50 to 38 degrees; in eMove it is a share of a path of key points. Sky, fog, lights and
 * materials follow the progress of that control, while the star sky is tested by itself.
 */
#include "fx/scene/story_camera_control.h"

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "fx/scene/skies.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct StoryCamera : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* pivot = SceneObject::create("Pivot");
  Camera* camera = SceneObject::create("Camera")->add<Camera>();
  StoryCameraControl* control;

  StoryCamera() {
    camera->transform().setPosition({0, 10, 0});
    // The pivot stays off until m_MainCamera is set, so the control has its camera when it first
    // becomes active.
    pivot->setActive(false);
    control = pivot->add<StoryCameraControl>();
    control->m_MainCamera = camera;
    pivot->setActive(true);
  }
  // One finger, by pixels in each frame.
  void touch(TouchPhase phase, float y) { Input::feedTouch(1, phase, {500, y}); }
  // Needs at least one place, since the finger is lifted at the last one. Each place takes 0.1
  // seconds, so the distances also set the speed: from 440 to 400 is 400 pixels a second.
  void drag(std::vector<float> way) {
    touch(TouchPhase::Began, 500);
    clock.step(0.1);
    for (float y : way) {
      touch(TouchPhase::Moved, y);
      clock.step(0.1);
    }
    touch(TouchPhase::Ended, way.back());
    clock.step(0.1);
  }
};

TEST_F(StoryCamera, SwingsAroundItsPivotWithinItsRange) {
  EXPECT_NEAR(control->GetCurState(), 0, 0.01f);
  int ends = 0;
  auto end = [&] { ++ends; };
  // A jump is done at once: 100 is cut to the upper end of 38, and the callback has run before a
  // frame passes.
  control->JumpToTarget(100, end);
  EXPECT_NEAR(control->GetCurState(), 38, 0.01f);
  EXPECT_NEAR(glm::length(camera->transform().position()), 10, 0.01f);
  EXPECT_LT(camera->transform().position().z, 0);
  EXPECT_NEAR(control->GetCurRollProgress(), 1, 0.001f);
  EXPECT_EQ(ends, 1);

  control->TweenToTarget(-100, 10, end);
  // After 0.1 seconds the tween is still under way, so the count is that of the jump alone.
  clock.step(0.05, 2);
  EXPECT_EQ(ends, 1);
  clock.step(0.05, 10);
  EXPECT_EQ(ends, 2);
  EXPECT_NEAR(control->GetCurState(), -50, 1.01f);
}

TEST_F(StoryCamera, SpringsBackFromBeyondItAndRollsOnAfterAFling) {
  control->m_Param.m_CamFllowFactor = 10;
  // A growing y lowers the state. With this factor it goes past -50, but by no more than 10
  // degrees.
  drag({700, 900});
  EXPECT_LT(control->GetCurState(), -50);
  EXPECT_GE(control->GetCurState(), -60.01f);
  clock.step(0.1, 20);
  EXPECT_NEAR(control->GetCurState(), -50, 1.01f);

  control->JumpToTarget(0, {});
  control->m_Param.m_CamFllowFactor = 1;
  control->m_RollLerpSpeedMagValue = 1000;  // so this counts as slow
  drag({490, 480});
  const float rest = control->GetCurState();
  clock.step(0.1, 5);
  EXPECT_FLOAT_EQ(control->GetCurState(), rest);

  control->JumpToTarget(0, {});
  // With the threshold at 1 the release counts as fast, and the camera goes on by itself in the
  // direction of the drag.
  control->m_RollLerpSpeedMagValue = 1;
  drag({480, 440, 400});
  const float released = control->GetCurState();
  clock.step(0.1, 5);
  EXPECT_GT(control->GetCurState(), released + 0.5f);
  touch(TouchPhase::Began, 500);  // holds it
  clock.step(0.1);
  // The new touch has stopped the roll, and lifting it without a move doesn't start it again.
  const float held = control->GetCurState();
  touch(TouchPhase::Ended, 500);
  clock.step(0.1, 5);
  EXPECT_FLOAT_EQ(control->GetCurState(), held);
}

TEST_F(StoryCamera, OtherWindowsKeepTheirTouches) {
  SceneObject::create("Events")->add<PointerEvents>();
  auto* canvas = SceneObject::create("ShopWnd")->add<Canvas>();
  canvas->object().add<PointerCaster>();
  SceneObject* image = SceneObject::create("Image", &canvas->transform());
  image->add<Image>();
  image->transform().rect()->setSizeDelta({9999, 9999});
  image->setLayer(layerNumber("UI"));
  clock.step(0.1);
  drag({900});
  EXPECT_NEAR(control->GetCurState(), 0, 0.01f);
  // Just the name of the canvas object changes, and the same drag now turns the camera.
  canvas->object().setName("StoryMainWnd(Clone)");
  drag({900});
  EXPECT_LT(control->GetCurState(), -1);
}

TEST_F(StoryCamera, SlidesAlongItsPathAndKeepsItInView) {
  control->runMode = RunMode::eMove;
  EXPECT_EQ(control->GetCurState(), 0);  // without a path
  control->JumpToTarget(1, {});
  for (Vec3 point : {Vec3(0, 0, 0), Vec3(-4, 0, -10), Vec3(-4, 0, -20)}) {
    control->m_KeyPoints.push_back(SceneObject::create());
    control->m_KeyPoints.back()->transform().setPosition(point);
  }
  control->bianchang = 100;
  camera->transform().setEuler({90, 0, 0});
  // The state counts along z: the path goes from 0 to -20, so a quarter is -5. Measured by length
  // it would be about -4.8, as the first part is slanted.
  control->JumpToTarget(0.25f, {});
  EXPECT_FLOAT_EQ(control->GetCurState(), 0.25f);
  EXPECT_FLOAT_EQ(camera->transform().position().z, -5);
  control->ForceUpdate();
  // At z -5 the path is half way between its first two points, with x 0 and -4.
  EXPECT_NEAR(camera->transform().position().x, -2, 0.001f);
  // A destroyed key point in the list brings the state back to 0, as without a path.
  destroyNow(control->m_KeyPoints.front());
  control->ForceUpdate();
  EXPECT_EQ(control->GetCurState(), 0);
}

TEST_F(StoryCamera, SkyFogAndLightsFollowIt) {
  auto* sky = SceneObject::create("Sky")->add<RollSceneSkyBox>();
  auto* dome = SceneObject::create("Dome", &sky->transform())->add<MeshRenderer>();
  dome->setMaterial(make<Material>());
  sky->m_SceneCamControl = control;
  sky->fogSettings1 = {0, 100};
  sky->fogSettings2 = {10, 200};
  sky->fogSettings3 = {30, 400};
  auto* points = SceneObject::create("Lights")->add<PointLightMgr>();
  points->pointCol = {1, 1, 0, 1};
  points->pointTrigger = 0.5f;
  // Five more than are passed on: the shader gets 20, and number 19 is the last.
  for (int i = 0; i < 25; ++i) {
    auto* light = SceneObject::create("", &points->transform())->add<PointLight>();
    light->transform().setPosition(Vec3(i));
  }
  auto material = make<Material>();
  material->setMainColor(kWhite);
  auto* group = points->object().add<DiffuseLightGroup>();
  group->mats = {material, nullptr};
  control->PointLightMgr = points;
  control->diffuseLightMgr = points->object().add<DiffuseLightMgr>();
  control->diffuseLightMgr->lights = {group};

  // The range is 88 degrees wide, so -6 is (-6 + 50) / 88 = 0.5. That equals pointTrigger, and the
  // point colour is still black.
  control->JumpToTarget(-6, {});  // half way
  clock.step(0.25);
  auto color = [](const char* name) { return globalShaderValues.color(name); };
  EXPECT_EQ(color("_PointColor"), kBlack);
  EXPECT_EQ(globalShaderValues.number("_Points_Num"), 20);
  EXPECT_EQ(globalShaderValues.vectors("_Points").at(19), Vec4(19, 19, 19, 0));
  EXPECT_EQ(material->mainColor(), group->c1);

  // (16 + 50) / 88 = 0.75: the first blend of the sky is complete and the second half done.
  control->JumpToTarget(16, {});  // three quarters
  clock.step(0.25);
  EXPECT_NEAR(dome->sharedMaterial()->number("_Lerp1"), 1, 0.001f);
  EXPECT_NEAR(dome->sharedMaterial()->number("_Lerp2"), 0.5f, 0.001f);
  // Half a second, and 7.5 for the progress.
  EXPECT_NEAR(dome->sharedMaterial()->number("_DeltaV"), 0, 0.001f);
  EXPECT_NEAR(globalShaderValues.vector("_GlobalEnv").g, -0.5f, 0.001f);
  EXPECT_NEAR(Fog::color.b, 0.5f, 0.001f);
  EXPECT_NEAR(Fog::start, 30, 0.01f);  // both steps by the first way
  EXPECT_NEAR(Fog::end, 275, 0.1f);
  clock.step(0.1);
  EXPECT_EQ(color("_PointColor"), points->pointCol);
  // Green climbs from a progress of 0.66 over the next 0.14, which makes about 0.64 here.
  EXPECT_NEAR(material->mainColor().g, (0.75f - 0.66f) / 0.14f, 0.01f);
  // The group has coloured a material that outlives it, so the white from before must come back
  // when it goes.
  destroyNow(&points->object());
  EXPECT_EQ(material->mainColor(), kWhite);
}

TEST_F(StoryCamera, StarsTwinkleInTurn) {
  auto* sky = SceneObject::create("Stars", nullptr, {&classOf<MeshRenderer>()});
  auto material = make<Material>();
  sky->get<MeshRenderer>()->setMaterial(material);
  auto* stars = sky->add<StarSky>();
  stars->RTickTime = stars->GTickTime = stars->BTickTime = 0.25f;
  std::string seen;
  for (int i = 0; i < 24; ++i) {
    clock.step(0.05);
    for (const char* name : {"_RSplashSwitch", "_GSplashSwitch", "_BSplashSwitch"}) {
      // Notes the letter after the underscore if it differs from the last one, so a colour that
      // stays on for several frames counts once.
      if (material->number(name) == 1 && (seen.empty() || seen.back() != name[1])) seen += name[1];
    }
  }
  EXPECT_EQ(seen, "RGBR");
}

}  // namespace
}  // namespace kvrn
