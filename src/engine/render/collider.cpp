/*
 * Finds which enabled colliders a ray meets, by testing each shape in its object's own space, and
 * whether a point lies in a flat polygon. castRayThrough does the work for all rays: it filters by
 * layer, moves the ray into the object's space and gathers the hits unsorted. castRay picks the
 * nearest of them, while SceneCaster starts from a point on the screen and sorts them.
 */
#include "engine/render/collider.h"

#include "engine/base/log.h"
#include "engine/render/camera.h"

namespace engine {

static std::vector<Collider*>& activeColliders() {
  static std::vector<Collider*> all;
  return all;
}
const std::vector<Collider*>& Collider::active() { return activeColliders(); }
void Collider::onEnabled() { activeColliders().push_back(this); }
void Collider::onDisabled() { std::erase(activeColliders(), this); }

// --- Shapes ---

Bounds BoxCollider::bounds() const {
  // The box around the turned box, so it may be larger than the shape; `hit` tests the exact one.
  return transformed(Bounds::fromCenter(center, size), transform().toWorld());
}
std::optional<float> BoxCollider::hit(const Ray& ray) const {
  return rayBounds(ray, Bounds::fromCenter(center, size));
}

Bounds SphereCollider::bounds() const {
  Vec3 scale = glm::abs(transform().worldScale());
  // The largest scale makes the bounds enclose the shape however unevenly it is stretched: a
  // radius of 0.5 and scales of 1, 2 and 3 give a cube with sides of 3. abs is for mirrored
  // objects.
  float largest = std::max({scale.x, scale.y, scale.z});
  return Bounds::fromCenter(transform().pointToWorld(center), Vec3(2 * radius * largest));
}
std::optional<float> SphereCollider::hit(const Ray& ray) const {
  return raySphere(ray, center, radius);
}

Bounds MeshCollider::bounds() const {
  return transformed(mesh ? mesh->bounds : Bounds{}, transform().toWorld());
}
std::optional<float> MeshCollider::hit(const Ray& ray) const {
  if (!mesh) return std::nullopt;
  // Spares the walk through the triangles when the ray misses the box around them. A ray that
  // begins inside the box goes on regardless of what rayBounds says.
  if (!mesh->bounds.contains(ray.origin) && !rayBounds(ray, mesh->bounds)) return std::nullopt;
  // The names are bound by the order of the members of Triangles, so reordering those changes what
  // is read here.
  auto& [vertices, normals, furtherUvs, indices] = static_cast<const Triangles&>(mesh->geometry);
  std::optional<float> nearest;
  // Three indices make a triangle; one or two left over at the end are ignored.
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    auto corner = [&](int k) { return vertices[indices[i + k]].position; };
    auto distance = rayTriangle(ray, corner(0), corner(1), corner(2));
    if (distance && (!nearest || *distance < *nearest)) nearest = distance;
  }
  return nearest;
}

// --- Rays ---

uint32_t rayLayers() {
  // Looked up once, on the first call. If the layer were number 2, the result would have every bit
  // but bit 2.
  static const int ignored = layerNumber("Ignore Raycast");
  return ~(1u << ignored);
}

std::vector<RayHit> castRayThrough(const Ray& ray, float length, uint32_t layers) {
  // With a direction of length 1, distances are in units of the world.
  const Ray straight{ray.origin, normalized(ray.direction)};
  std::vector<RayHit> hits;
  for (Collider* collider : Collider::active()) {
    if (!(layers >> collider->object().layer() & 1)) continue;
    // The distance found in the object's space is used in the world as it is. That holds because
    // the direction is scaled along with the object: at scale 2 it has length 0.5, and a shape 5
    // local units away is met at 10. It must not be normalized again in between.
    auto distance = collider->hit(transformed(straight, collider->transform().toLocal()));
    if (distance && *distance <= length) {
      hits.push_back({*distance, straight.at(*distance), collider});
    }
  }
  return hits;
}

static bool isNearer(const RayHit& a, const RayHit& b) { return a.distance < b.distance; }

std::optional<RayHit> castRay(const Ray& ray, float length, uint32_t layers) {
  auto hits = castRayThrough(ray, length, layers);
  // Among equally near hits the collider enabled first wins. Without hits this is the end of the
  // list, which becomes nullopt.
  auto nearest = std::min_element(hits.begin(), hits.end(), isNearer);
  return nearest == hits.end() ? std::nullopt : std::optional(*nearest);
}

std::vector<RayHit> SceneCaster::hits(Vec2 screenPoint) const {
  auto* camera = object().get<Camera>();
  if (!camera) return {};
  // The ray begins on the near plane, so the part before it is taken off its length. What the
  // camera doesn't show can't be hit, nor can the ignored layer.
  auto hits = castRayThrough(camera->screenRay(screenPoint), camera->farPlane - camera->nearPlane,
                             camera->cullingMask & rayLayers());
  std::stable_sort(hits.begin(), hits.end(), isNearer);
  return hits;
}

// --- In the plane ---

bool PolygonCollider2D::contains(Vec2 worldPoint) const {
  // The point gets the object's z so that it lies at the object's depth before it is turned and
  // scaled into local space.
  Vec3 place(worldPoint, transform().position().z);
  Vec2 p = transform().pointToLocal(place);
  // Inside, a line to the right crosses an odd number of edges.
  bool isInside = false;
  for (size_t i = 0; i < points.size(); ++i) {
    // The last point is joined to the first, so the outline needs no closing point. Without points
    // the loop doesn't run and nothing is inside.
    Vec2 a = points[i], b = points[(i + 1) % points.size()];
    // Counts an end on the line as below it, so a corner shared by two edges isn't counted twice.
    // Level edges are skipped too, which keeps the division below from meeting 0.
    if ((a.y > p.y) == (b.y > p.y)) continue;
    // In a square from 0 to 2, the point (1, 1) has the edge at x = 2 on its right and the one at
    // x = 0 on its left: one crossing, so it is inside.
    if (p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x)) isInside = !isInside;
  }
  return isInside;
}

void raiseCollision2D(SceneObject& object, SceneObject* other) {
  for (Component* component : object.getAll(classOf<Collision2DListener>())) {
    // Guarded one by one, so a listener that fails doesn't keep the rest from hearing of it.
    guarded(component, [&] { cast<Collision2DListener>(component)->onCollisionBegan2D(other); });
  }
}

// --- Description ---

void Collider::describe(Class<Collider>& c) {
  c.name("Collider").base<Component>();
  c.property<&Collider::bounds>();
}
void BoxCollider::describe(Class<BoxCollider>& c) {
  c.name("BoxCollider").base<Collider>();
  c.fields<&BoxCollider::center, &BoxCollider::size>();
}
void SphereCollider::describe(Class<SphereCollider>& c) {
  c.name("SphereCollider").base<Collider>();
  c.fields<&SphereCollider::center, &SphereCollider::radius>();
}
void MeshCollider::describe(Class<MeshCollider>& c) {
  c.name("MeshCollider").base<Collider>();
  c.field<&MeshCollider::mesh>();
}
void RayHit::describe(Class<RayHit>& c) {
  c.name("RayHit");
  c.fields<&RayHit::distance, &RayHit::point, &RayHit::collider>();
  c.property<&RayHit::object>();
  c.property<&RayHit::transform>();
}
void SceneCaster::describe(Class<SceneCaster>& c) {
  c.name("SceneCaster").base<Component>();
  c.method<&SceneCaster::hits>();
}
void PolygonCollider2D::describe(Class<PolygonCollider2D>& c) {
  c.name("PolygonCollider2D").base<Component>();
  c.fields<&PolygonCollider2D::points, &PolygonCollider2D::isTrigger>();
  c.method<&PolygonCollider2D::contains>();
}
void Collision2DListener::describe(Class<Collision2DListener>& c) { c.name("Collision2DListener"); }

}  // namespace engine
