// Points of the screen and what lies there on canvases. Without a camera, as on overlays, a unit of
// the world is a pixel.
#pragma once

#include "engine/scene/transform.h"

namespace engine {

class Camera;

Vec2 worldToScreenPoint(Vec3 worldPoint, const Camera* camera);
Ray screenPointToRay(Vec2 screenPoint, const Camera* camera);

bool containsScreenPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera);
// Where the rectangle's plane lies under the point. False when the plane is seen from its edge, or
// lies behind the camera.
bool screenToWorldPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec3& worldPoint);
bool screenToLocalPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec2& localPoint);

}  // namespace engine
