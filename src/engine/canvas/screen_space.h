// Rectangles of canvases and points of the screen. Without a camera, as on overlays, a unit of the
// world is a pixel.
#pragma once

#include "engine/object/transform.h"

namespace engine {

class Camera;

bool containsScreenPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera);
// On the rectangle's plane, in its own space. False when the view runs along that plane.
bool screenToLocalPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec2& localPoint);
bool screenToWorldPoint(const RectTransform& rectangle, Vec2 screenPoint, const Camera* camera,
                        Vec3& worldPoint);
Vec2 worldToScreenPoint(const Camera* camera, Vec3 worldPoint);

}  // namespace engine
