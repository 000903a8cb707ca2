/*
 * Maps screen points to canvas rectangles and world points to the screen. A screen point becomes a
 * ray, the ray is cut with the rectangle's plane, and the result is brought into local space,
 * where containment is tested. When a step fails, the caller's output stays untouched.
 */
#include "engine/canvas/screen_space.h"

#include "engine/render/camera.h"

namespace engine {

Vec2 worldToScreenPoint(Vec3 worldPoint, const Camera* camera) {
  return Vec2(camera ? camera->worldToScreen(worldPoint) : worldPoint);
}

Ray screenPointToRay(Vec2 screenPoint, const Camera* camera) {
  if (camera) return camera->screenRay(screenPoint);
  // Canvases that aren't before a camera may stand anywhere in depth.
  constexpr float kBeforeAll = -1e4f;
  // With the start at depth -10000, a plane at depth 0 that faces the ray is met after 10000
  // units, at the same x and y.
  return {{screenPoint, kBeforeAll}, kForward};
}

bool containsScreenPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera) {
  Vec2 point;
  return screenToLocalPoint(rectangle, screenPoint, camera, point) &&
         rectangle.rectangle().contains(point);
}

bool screenToWorldPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec3& worldPoint) {
  const Ray ray = screenPointToRay(screenPoint, camera);
  const auto distance = linePlane(ray, rectangle.position(), rectangle.forward());
  if (!distance || *distance < 0) return false;
  worldPoint = ray.at(*distance);
  return true;
}

bool screenToLocalPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec2& localPoint) {
  Vec3 worldPoint;
  if (!screenToWorldPoint(rectangle, screenPoint, camera, worldPoint)) return false;
  localPoint = Vec2(rectangle.pointToLocal(worldPoint));
  return true;
}

}  // namespace engine
