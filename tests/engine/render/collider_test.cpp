/*
 * Checks which colliders a ray meets and how far away, how bounds follow a transform, what a
 * camera finds under a pixel, and which points lie in a polygon. names() reduces hits to the names
 * of their objects but keeps their order, so that the tests can compare both at once.
 */
#include "engine/render/collider.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/render/camera.h"

namespace engine {
namespace {

BoxCollider* addBox(const char* name, Vec3 position) {
  auto* box = SceneObject::create(name)->add<BoxCollider>();
  box->transform().setPosition(position);
  return box;
}

std::vector<std::string> names(const std::vector<RayHit>& hits) {
  std::vector<std::string> names;
  for (auto& hit : hits) names.push_back(hit.object()->name());
  return names;
}

TEST(Collider, RaysMeetWhatIsActiveOnTheirLayers) {
  // These three all lie on the ray before the box, so each of them would be met first if it
  // counted.
  addBox("disabled", {0, 0, 5})->setEnabled(false);
  addBox("ignored", {0, 0, 10})->object().setLayer(layerNumber("Ignore Raycast"));
  addBox("hidden", {0, 0, 12})->object().setActive(false);
  auto* box = addBox("box", {0, 0, 20});
  box->size = {4, 4, 2};
  // The direction is 3 long, yet distances are in units: the front of the box is at 20 - 1 = 19.
  Ray ray{{1, 1, 0}, {0, 0, 3}};
  EXPECT_THAT(names(castRayThrough(ray)), testing::ElementsAre("box"));
  EXPECT_FLOAT_EQ(castRay(ray)->distance, 19);
  EXPECT_EQ(castRay(ray)->point, Vec3(1, 1, 19));
  EXPECT_FALSE(castRay(ray, 18));

  // As things stand at the call.
  box->transform().setLocalScale({1, 1, 2});
  EXPECT_FLOAT_EQ(castRay(ray)->distance, 18);
  // The box now reaches from 3 to 7, and the ray passes at 1.
  box->center.x = 5;
  EXPECT_FALSE(castRay(ray));
}

TEST(Collider, BoundsFollowTheTurnedShape) {
  auto* box = addBox("box", {10, 0, 0});
  box->size = Vec3(2);
  box->transform().setEuler({0, 45, 0});
  // The diagonal of a square of 2 units is 2.83; the height is not touched by this turn.
  EXPECT_NEAR(box->bounds().size().x, 2.83f, 0.01f);
  EXPECT_NEAR(box->bounds().size().y, 2, 0.01f);
  EXPECT_EQ(box->bounds().center(), Vec3(10, 0, 0));

  auto* sphere = SceneObject::create()->add<SphereCollider>();
  sphere->transform().setLocalScale({1, 3, 1});
  // A sphere stays round and takes the largest of the three scales.
  EXPECT_EQ(sphere->bounds().size(), Vec3(3));
}

TEST(Collider, CameraFindsWhatLiesUnderAPoint) {
  auto* camera = SceneObject::create()->add<Camera>();
  auto* caster = camera->object().add<SceneCaster>();
  addBox("far", {0, 0, 9});
  addBox("near", {0, 0, 4});
  auto mesh = make<Mesh>();
  // A triangle at a distance of 6, between the two boxes, which are added in the wrong order on
  // purpose: hits are sorted by distance.
  mesh->geometry.vertices = {{{-5, 0, 0}}, {{5, 0, 0}}, {{0, 5, 0}}};
  mesh->addPart({0, 1, 2});
  mesh->changed();
  auto* ground = SceneObject::create("ground")->add<MeshCollider>();
  ground->mesh = mesh;
  ground->transform().setPosition({0, -1, 6});
  EXPECT_THAT(names(caster->hits(camera->pixelSize() / 2.f)),
              testing::ElementsAre("near", "ground", "far"));
  EXPECT_THAT(names(caster->hits({0, 0})), testing::IsEmpty());
}

TEST(Collider, PolygonContainsWorldPoints) {
  auto* polygon = SceneObject::create()->add<PolygonCollider2D>();
  polygon->points = {{0, 0}, {4, 0}, {4, 4}, {2, 1}, {0, 4}};
  polygon->transform().setPosition({10, 0, 3});
  polygon->transform().setLocalScale(Vec3(2));
  // In the polygon's own space this is (0.5, 0.5), and the next point (2, 2), above the tip of the
  // notch at (2, 1). The last one would lie inside only if the transform were left out.
  EXPECT_TRUE(polygon->contains({11, 1}));
  EXPECT_FALSE(polygon->contains({14, 4}));  // in the notch
  EXPECT_FALSE(polygon->contains({1, 1}));
}

}  // namespace
}  // namespace engine
