/*
 * Drives parts that move, scale or fade objects by device tilt, screen size, frames or camera
 * distance, and compares the results with values worked out by hand. Tilt and screen size are
 * static inputs that the tests set directly. Parts that read their references when switched on are
 * set up on a hidden object first.
 */
#include "fx/parts/moving_parts.h"

#include <gmock/gmock.h>

#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "fx/parts/acceleration_rotate.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct MovingPartsTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* object = SceneObject::create("Object");
};

TEST_F(MovingPartsTest, TiltingTheDeviceShiftsCameraAndCanvas) {
  auto* tilt = object->add<AccelerationRotate>();
  EXPECT_FALSE(tilt->enabled());
  SceneObject *camera = SceneObject::create(), *canvas = SceneObject::create();
  camera->transform().setLocalPosition({5, 5, 5});
  tilt->AvgCount = 1;
  tilt->lerpFactor = {10, 5};
  Input::acceleration = {0.5f, -0.4f, -1};
  tilt->StartApplyAccelerationForLua(camera, canvas);
  // The start applies the tilt at once, relative to the camera's own place: 5 - 0.5 = 4.5.
  EXPECT_EQ(camera->transform().localPosition(), Vec3(4.5f, 5, 5));
  clock.step(0.1);

  // Beyond the ranges.
  Input::acceleration = {-3, 3, -1};
  clock.step(0.1);
  EXPECT_EQ(camera->transform().localPosition(), Vec3(6, 5.1f, 5));
  // A factor of 5 over 0.1 s covers half of the way, while the camera's 10 covers all of it. The
  // tilt of 3 is cut to a shift of 1 in x for the camera.
  EXPECT_EQ(canvas->transform().localPosition(), Vec3(0.25f, 0.05f, 0));  // half the way
  Input::acceleration += Vec3(0.009f);
  clock.step(0.1);
  // A change of 0.009 is too small to count, so the canvas does not even go on towards its goal.
  EXPECT_EQ(canvas->transform().localPosition().x, 0.25f);

  // Clearing must cope with a canvas that is already gone and still put the camera back.
  destroyNow(canvas);
  tilt->ClearData();
  EXPECT_EQ(camera->transform().localPosition(), Vec3(5));
  EXPECT_FALSE(tilt->enabled());
}

TEST_F(MovingPartsTest, AMapFillsWideScreens) {
  auto* map = SceneObject::create("Map", &object->transform());
  map->transform().makeRect().setSizeDelta({1920, 1080});
  object->setActive(false);
  auto* fit = object->add<SnakeLadderMapAdjustor>();
  fit->mapRectTrans = map->transform().rect();
  Device::screenWidth = 2400;
  Device::screenHeight = 1080;
  object->setActive(true);
  // 2400 / 1920 = 1.25, the factor by which the map has to grow to fill the width.
  EXPECT_FLOAT_EQ(object->transform().localScale().x, 1.25f);
  Device::screenWidth = 1920;
  // The new width is taken up through this event, without a frame.
  Events::Instance().Raise(ResolutionChangeEvent{});
  EXPECT_EQ(object->transform().localScale(), Vec3(1));
  Device::screenWidth = 2400;
  SceneObject::create()->add<SnakeLadderMapAdjustor>();
  log.expect("mapRectTrans is null. Pleach Check!");
}

TEST_F(MovingPartsTest, TwoPartsMoveOnForEver) {
  auto* parts = object->add<InfinityMove>();
  parts->part1 = &SceneObject::create("1", &object->transform())->transform().makeRect();
  parts->part2 = &SceneObject::create("2", &object->transform())->transform().makeRect();
  parts->part2->setAnchoredPosition({-30, 0});
  parts->moveFactor = 10;
  parts->moveMaxDis = 25;
  parts->startPoint = {-30, 0, 0};
  clock.step(0.1, 2);
  EXPECT_EQ(parts->part1->anchoredPosition().x, 20);
  clock.step(0.1);
  // The step from 20 would pass 25, so the part goes back to -30 and still moves its 10 in the
  // same frame.
  EXPECT_EQ(parts->part1->anchoredPosition().x, -20);
  EXPECT_EQ(parts->part2->anchoredPosition().x, 0);
  clock.step(0.1, 3);
  EXPECT_EQ(parts->part1->anchoredPosition().x, 10);
  // The second part went 0, 10, 20 and then wrapped in the same way, which keeps the two 30 apart
  // in turn.
  EXPECT_EQ(parts->part2->anchoredPosition().x, -20);
}

TEST_F(MovingPartsTest, FadeWithTheDistanceAndKeepGroupsShown) {
  auto* renderer = object->add<MeshRenderer>();
  auto material = make<Material>();
  renderer->setMaterial(material);
  auto* fade = object->add<TransparentBlendDistance>();
  fade->MinDistance = 10;
  fade->MaxDistance = 20;
  fade->MainCamera = SceneObject::create()->add<Camera>();
  fade->MainCamera->transform().setPosition({0, 0, 15});
  auto* physics = object->add<TurntablePhysicsProperty>();
  SceneObject* group = SceneObject::create("Group");
  // The empty entry must not stop the others from being shown.
  physics->RigibodyGroupGoList = {group, nullptr};
  group->setActive(false);
  clock.step(0.1);
  // The camera is 15 away, and (15 - 10) / (20 - 10) = 0.5. The value goes to a material of the
  // renderer's own, so the one it was given stays untouched.
  EXPECT_FLOAT_EQ(renderer->sharedMaterial()->number("_AlphaParam"), 0.5f);
  EXPECT_FALSE(material->isSet("_AlphaParam"));
  EXPECT_TRUE(group->activeSelf());
}

}  // namespace
}  // namespace kvrn
