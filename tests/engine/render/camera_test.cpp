/*
 * Checks how a camera turns points of the world into pixels, rays and back, and which cameras
 * count as the main one and in drawing order. The fixture destroys all objects after each test,
 * since a camera left over would be found by Camera::main() in the next.
 */
#include "engine/render/camera.h"

#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

struct CameraTest : testing::Test {
  ~CameraTest() override { LifeCycle::destroyAll(); }
};

void expectNear(Vec3 a, Vec3 b) { EXPECT_LT(glm::distance(a, b), 0.01f) << toText(a) << toText(b); }

TEST_F(CameraTest, TurnsPointsOfTheWorldIntoPixelsAndBack) {
  Device::screenWidth = 1920;
  Device::screenHeight = 1080;
  auto* camera = SceneObject::create()->add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 5.4f;
  // 5.4 units take half the height, 540 pixels, so a unit takes 100: 960 + 100 and 540 + 200. The
  // third number is the distance from the camera.
  expectNear(camera->worldToScreen({1, 2, 7}), {1060, 740, 7});
  expectNear(camera->screenToWorld({1060, 740, 7}), {1, 2, 7});
  expectNear(camera->screenToWorld({1060, 740, 0}), {1, 2, 0});
  // Half the width is 5.4 * 16 / 9 = 9.6, and rays begin at the near plane, 0.3 away.
  expectNear(camera->viewportRay({1, 0.5f}).origin, {9.6f, 0, 0.3f});

  camera->orthographic = false;
  camera->fieldOfView = 90;
  // At 90 degrees, half the height shows 10 units at a distance of 10, so 5 units are 270 pixels.
  expectNear(camera->worldToScreen({5, 0, 10}), {1230, 540, 10});
  expectNear(camera->screenToWorld({1230, 540, 10}), {5, 0, 10});
  Ray ray = camera->screenRay({1230, 540});
  expectNear(ray.origin, {0.15f, 0, 0.3f});
  expectNear(ray.direction, normalized(Vec3(5, 0, 10)));

  // In a target, its own pixels count; elsewhere, the camera's place.
  auto target = make<TargetTexture>(100, 100);
  camera->setTargetTexture(target);
  camera->transform().setPosition({0, 0, 4});
  camera->transform().setEuler({0, 180, 0});
  // Turned round, the camera has the point 2 units before it and to its left: 50 - 25 pixels.
  expectNear(camera->worldToScreen({1, 0, 2}), {25, 50, 2});
}

TEST_F(CameraTest, MainOneIsTheFirstActiveWithTheFlag) {
  EXPECT_FALSE(Camera::main());
  auto* first = SceneObject::create()->add<Camera>();
  auto* second = SceneObject::create()->add<Camera>();
  auto* third = SceneObject::create()->add<Camera>();
  second->isMain = third->isMain = true;
  EXPECT_EQ(Camera::main(), second);
  second->object().setActive(false);
  EXPECT_EQ(Camera::main(), third);
  third->depth = -10;
  EXPECT_EQ(Camera::inDrawingOrder(), (std::vector<Camera*>{third, first}));
  // Out of the order at once, before any frame has ended.
  destroy(&third->object());
  EXPECT_EQ(Camera::inDrawingOrder(), std::vector<Camera*>{first});
}

}  // namespace
}  // namespace engine
