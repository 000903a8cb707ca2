#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/frame/frame.h"
#include "engine/object/scene_object.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "support/screen.h"

namespace engine {
namespace {

constexpr Color32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};

// One unit is 10 pixels; the middle of the screen is the origin.
Camera* addCamera() {
  auto* camera = SceneObject::create("camera")->add<Camera>();
  camera->orthographic = true;
  camera->orthographicSize = 5;
  camera->clearKind = ClearKind::Color;
  camera->clearColor = kBlack;
  camera->transform().setPosition({0, 0, -10});
  return camera;
}

// A square that faces the camera.
MeshRenderer* addSquare(Vec3 position, float size, Color color, const char* shader = "Textured") {
  auto mesh = make<Mesh>();
  for (Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
    mesh->geometry.vertices.push_back(
        {.position = Vec3(corner * size / 2.f, 0), .uv0 = (corner + 1.f) / 2.f});
  }
  mesh->addPart({0, 1, 2, 2, 3, 0});
  mesh->changed();
  auto* renderer = SceneObject::create("square")->add<MeshRenderer>();
  renderer->object().get<MeshHolder>()->mesh = mesh;
  renderer->transform().setPosition(position);
  auto material = make<Material>(Shader::find(shader));
  material->setMainColor(color);
  renderer->setMaterial(material);
  return renderer;
}

TEST(Drawing, NearThingsHideFarOnesWhateverTheirLayer) {
  Screen screen(100, 100);
  addCamera();
  addSquare({0, 0, 0}, 4, {1, 0, 0, 1});
  auto* far = addSquare({2, 0, 5}, 4, {0, 1, 0, 1});
  far->sortingLayer = sortingLayerId("Top");
  FrameLoop::step(0.1);
  EXPECT_EQ(screen.pixel(51, 50), kRed);
  EXPECT_EQ(screen.pixel(75, 50), kGreen);
  EXPECT_EQ(screen.pixel(95, 50), (Color32{0, 0, 0, 255}));
}

}  // namespace
}  // namespace engine
