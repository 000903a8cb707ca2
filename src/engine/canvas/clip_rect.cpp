/*
 * Measures graphics and clip rectangles in the space of the root canvas, and tests whether a point
 * on the screen gets past the masks above an object. Areas are upright boxes there, which makes
 * them comparable across a canvas, while points are tested in the space of each mask. Enabling or
 * disabling a mask marks the draw lists of the canvases at and above it.
 */
#include "engine/canvas/clip_rect.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/screen_space.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// The box around a rectangle that is seen from the root canvas.
Rect inRootCanvas(const Transform& place, Vec2 min, Vec2 max) {
  // Without a canvas above, the box is in world coordinates.
  const Canvas* canvas = Canvas::above(place);
  const Mat4 toCanvas =
      canvas ? canvas->root().transform().toLocal() * place.toWorld() : place.toWorld();
  // The box stays upright, so it grows around a rotated rectangle: a square of 100 turned by 45
  // degrees gives about 141 each way.
  const Bounds box = transformed(Bounds{Vec3(min, 0), Vec3(max, 0)}, toCanvas);
  return Rect::fromCorners(Vec2(box.min), Vec2(box.max));
}

Rect padded(const Rect& rectangle, Vec4 padding) {
  // x and y move the lower corner inwards, z and w the upper one; negative values enlarge the
  // rectangle.
  const Vec2 min = rectangle.min() + Vec2(padding.x, padding.y);
  const Vec2 max = rectangle.max() - Vec2(padding.z, padding.w);
  // Too much padding leaves an empty rectangle instead of a reversed one: from 0 to 100 with 60 on
  // both sides, min is 60 and max is raised from 40 to 60.
  return Rect::fromCorners(min, glm::max(min, max));
}

}  // namespace

Rect areaInRootCanvas(const Graphic& graphic) {
  const Rect rectangle = graphic.transform().rect()->rectangle();
  Vec2 min = rectangle.min(), max = rectangle.max();
  // A mesh may reach beyond its rectangle, so the area covers both.
  if (const auto& mesh = graphic.drawSlot().bounds()) {
    min = glm::min(min, Vec2(mesh->min));
    max = glm::max(max, Vec2(mesh->max));
  }
  return inRootCanvas(graphic.transform(), min, max);
}

// --- Clip rectangles ---

Rect ClipRect::ownRect() const {
  const Rect shown = padded(transform().rect()->rectangle(), padding_);
  return inRootCanvas(transform(), shown.min(), shown.max());
}

bool ClipRect::contains(Vec2 screenPoint, const Camera* camera) const {
  const RectTransform& rect = *transform().rect();
  Vec2 point;
  // Tested in the rectangle's own space, so it is exact for rotated ones too, unlike the box of
  // ownRect. If the point can't be brought there, it counts as outside.
  return screenToLocalPoint(rect, screenPoint, camera, point) &&
         padded(rect.rectangle(), padding_).contains(point);
}

void ClipRect::onEnabled() { Canvas::treeChanged(transform()); }
void ClipRect::onDisabled() { Canvas::treeChanged(transform()); }

void ClipRect::describe(Class<ClipRect>& c) {
  c.name("ClipRect").base<Component>().needs<RectTransform>();
  c.property<&ClipRect::padding, &ClipRect::setPadding>().stored();
}

// --- Shapes ---

void ShapeMask::setShowsGraphic(bool shows) {
  if (std::exchange(showsGraphic_, shows) != shows) Canvas::treeChanged(transform());
}

void ShapeMask::onEnabled() { Canvas::treeChanged(transform()); }
void ShapeMask::onDisabled() { Canvas::treeChanged(transform()); }

void ShapeMask::describe(Class<ShapeMask>& c) {
  c.name("ShapeMask").base<Component>().needs<RectTransform>();
  c.property<&ShapeMask::showsGraphic, &ShapeMask::setShowsGraphic>().stored();
}

// --- Touches ---

bool isInsideMasks(const Transform& place, Vec2 screenPoint, const Camera* camera) {
  const Transform* t = &place;
  // The step to the parent is part of the condition, so masks on the place itself aren't asked.
  // Those on the object of the nearest canvas still are, and the walk ends there. A place with a
  // canvas of its own passes at once.
  while (!t->object().get<Canvas>() && (t = t->parent())) {
    const auto* clip = t->object().get<ClipRect>();
    if (clip && clip->isActive() && !clip->contains(screenPoint, camera)) return false;
    // Without a graphic, a mask has no shape.
    const auto* mask = t->object().get<ShapeMask>();
    const auto* slot = mask && mask->isActive() ? t->object().get<DrawSlot>() : nullptr;
    // The rectangle decides, not the drawn outline: a point in the corner beside a round mask
    // still counts as inside.
    if (slot && slot->graphic() && !containsScreenPoint(*t->rect(), screenPoint, camera)) {
      return false;
    }
  }
  return true;
}

}  // namespace engine
