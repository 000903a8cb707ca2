// Scales a canvas so that a picture of the reference size fits its target.
#pragma once

#include "engine/canvas/canvas.h"

namespace engine {

// Sits beside the canvas. The scale factor is the smaller one of target width / reference width and
// target height / reference height.
class CanvasFit final : public Component {
 public:
  static void describe(Class<CanvasFit>& c);

  float referenceWidth() const { return reference_.x; }
  float referenceHeight() const { return reference_.y; }
  Vec2 referenceSize() const { return reference_; }
  void setReferenceSize(Vec2 size);

  void onEnabled() override;
  void onDisabled() override;

  // What the canvas's factor has to be for its target as it is now.
  float factor() const;

 private:
  Vec2 reference_{1920, 1080};
};

}  // namespace engine
