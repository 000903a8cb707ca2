/*
 * Narrows the touch area of an image to a polygon by projecting the screen point into the world
 * and asking the collider first.
 */
#include "ui/controls/ui_polygon_image.h"

#include "engine/canvas/screen_space.h"
#include "engine/render/collider.h"

namespace kvrn {

void UIPolygonImage::SetPolygonPos(const std::vector<Vec2>& points) {
  if (polygon) polygon->points = points;
}

void UIPolygonImage::ResetPolygonPos() {
  if (!polygon) return;
  polygon->isTrigger = true;
  // At 100 by 40, half is (50.1, 20.1), the margin being added on each side.
  const Vec2 half = pixelAdjustedRect().size() / 2.f + 0.1f;
  polygon->points = {-half, {half.x, -half.y}, half, {-half.x, half.y}};
}

bool UIPolygonImage::hitTest(Vec2 screenPoint, Camera* camera) const {
  if (polygon && !polygon->points.empty()) {
    Vec3 place;
    if (!screenToWorldPoint(*transform().rect(), screenPoint, camera, place)) return false;
    if (!polygon->contains(Vec2(place))) return false;
  }
  // A point inside the polygon must still pass the image's own test, so the polygon cannot widen
  // the area.
  return Image::hitTest(screenPoint, camera);
}

void UIPolygonImage::describe(Class<UIPolygonImage>& c) {
  c.name("UIPolygonImage").base<Image>();
  c.field<&UIPolygonImage::polygon>();
  c.methods<&UIPolygonImage::SetPolygonPos, &UIPolygonImage::ResetPolygonPos>();
}

void UIPolygonEmptyImage::describe(Class<UIPolygonEmptyImage>& c) {
  c.name("UIPolygonEmptyImage").base<UIPolygonImage>();
}

}  // namespace kvrn
