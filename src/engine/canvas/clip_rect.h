// Masks: what is below them shows only inside of them.
#pragma once

#include <vector>

#include "engine/canvas/graphic.h"

namespace engine {

// Clips the maskable graphics below it to its rectangle. Nested ones show what lies in all of them.
// Graphics below a nested canvas are not clipped.
class ClipRect final : public Component {
 public:
  static void describe(Class<ClipRect>& c);

  // By how much the clipping edges lie inside the rectangle: left, bottom, right, top.
  Vec4 padding() const { return padding_; }
  void setPadding(Vec4 padding);

  // What shows, in the space of the root canvas, together with the clip rectangles above. Empty
  // ones have no width or height.
  Rect visibleRect() const;
  bool contains(Vec2 screenPoint, Camera* camera) const;

  void onEnabled() override;
  void onDisabled() override;
  void onParentChanged() override;

 private:
  Vec4 padding_{0};
};

// Clips the graphics below it to the shape that the graphic on its object shows.
class ShapeMask final : public Component {
 public:
  static void describe(Class<ShapeMask>& c);

  // Off: the shape only masks and isn't seen itself.
  bool showsGraphic() const { return showsGraphic_; }
  void setShowsGraphic(bool shows);

  void onEnabled() override;
  void onDisabled() override;

 private:
  bool showsGraphic_ = true;
};

}  // namespace engine
