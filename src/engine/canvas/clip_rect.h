// Masks: what is below them shows only inside of them. They don't reach below a nested canvas.
#pragma once

#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class Graphic;

// Clips the maskable graphics below it to its rectangle. Of nested ones, the part that they have in
// common shows.
class ClipRect final : public Component {
 public:
  static void describe(Class<ClipRect>& c);

  // By how much the edges lie inside of the rectangle: left, bottom, right, top.
  Vec4 padding() const { return padding_; }
  void setPadding(Vec4 padding) { padding_ = padding; }

  // In the space of the root canvas. Turned against it, the box around.
  Rect ownRect() const;

  bool contains(Vec2 screenPoint, const Camera* camera) const;

  void onEnabled() override;
  void onDisabled() override;

 private:
  Vec4 padding_{0};
};

// Clips the maskable graphics below it to the shape of the graphic on its object.
class ShapeMask final : public Component {
 public:
  static void describe(Class<ShapeMask>& c);

  // Off: the shape clips without being seen itself.
  bool showsGraphic() const { return showsGraphic_; }
  void setShowsGraphic(bool shows);

  void onEnabled() override;
  void onDisabled() override;

 private:
  bool showsGraphic_ = true;
};

// Whether a point of the screen lies in all masks above a place.
bool isInsideMasks(const Transform& place, Vec2 screenPoint, const Camera* camera);

// What a graphic covers, its mesh and its rectangle, in the space of the root canvas.
Rect areaInRootCanvas(const Graphic& graphic);

}  // namespace engine
