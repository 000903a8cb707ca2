// Shapes that rays meet. Nothing falls or bounces here.
#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/render/mesh.h"
#include "engine/scene/scene_object.h"

namespace engine {

class Camera;

class Collider : public Component {
 public:
  static void describe(Class<Collider>& c);

  // In the world, where the object stands now.
  virtual Bounds bounds() const = 0;
  // Where the ray enters the shape; both are in the object's own space.
  virtual std::optional<float> hit(const Ray& ray) const = 0;

  void onEnabled() override;
  void onDisabled() override;
  // Those that rays can meet.
  static const std::vector<Collider*>& active();
};

class BoxCollider final : public Collider {
 public:
  static void describe(Class<BoxCollider>& c);
  Vec3 center{0};
  Vec3 size{1};
  Bounds bounds() const override;
  std::optional<float> hit(const Ray& ray) const override;
};

class SphereCollider final : public Collider {
 public:
  static void describe(Class<SphereCollider>& c);
  Vec3 center{0};
  float radius = 0.5f;
  Bounds bounds() const override;
  std::optional<float> hit(const Ray& ray) const override;
};

// The triangles of a mesh, from either side.
class MeshCollider final : public Collider {
 public:
  static void describe(Class<MeshCollider>& c);
  Ref<Mesh> mesh;
  Bounds bounds() const override;
  std::optional<float> hit(const Ray& ray) const override;
};

// --- Rays ---

struct RayHit {
  static void describe(Class<RayHit>& c);

  float distance = 0;
  Vec3 point;
  Ref<Collider> collider;

  SceneObject* object() const { return collider ? &collider->object() : nullptr; }
  Transform* transform() const { return collider ? &collider->transform() : nullptr; }
};

// One bit for each layer: all but "Ignore Raycast".
uint32_t rayLayers();

// What a ray of that length meets, in no order.
std::vector<RayHit> castRayThrough(const Ray& ray,
                                   float length = std::numeric_limits<float>::infinity(),
                                   uint32_t layers = rayLayers());
// The nearest of them.
std::optional<RayHit> castRay(const Ray& ray, float length = std::numeric_limits<float>::infinity(),
                              uint32_t layers = rayLayers());

// Sits on a camera, so that things in the scene can be pressed and clicked.
class SceneCaster final : public Component {
 public:
  static void describe(Class<SceneCaster>& c);
  // What lies under a point of the screen and is seen by the camera, the nearest first.
  std::vector<RayHit> hits(Vec2 screenPoint) const;
};

// --- In the plane ---

class PolygonCollider2D final : public Component {
 public:
  static void describe(Class<PolygonCollider2D>& c);

  std::vector<Vec2> points;  // in the object's own space
  bool isTrigger = false;

  bool contains(Vec2 worldPoint) const;
};

// Heard by components when something begins to touch their object. Nobody finds that out here: it
// is raised by hand.
struct Collision2DListener {
  static void describe(Class<Collision2DListener>& c);
  virtual void onCollisionBegan2D(SceneObject* other) = 0;

 protected:
  ~Collision2DListener() = default;
};
void raiseCollision2D(SceneObject& object, SceneObject* other);

}  // namespace engine
