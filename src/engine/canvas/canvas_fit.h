// Scales a canvas so that a layout of the reference size fits its target.
#pragma once

#include "engine/base/vectors.h"
#include "engine/scene/component.h"

namespace engine {

// Sits beside the canvas. The factor is the smaller one of target width / reference width and
// target height / reference height.
class CanvasFit final : public Component {
 public:
  static void describe(Class<CanvasFit>& c);

  Vec2 referenceSize() const { return referenceSize_; }
  void setReferenceSize(Vec2 size);

  // The scale factor that its canvas has to have.
  float factor() const;

  void onEnabled() override;
  void onDisabled() override;

 private:
  Vec2 referenceSize_{1920, 1080};
};

}  // namespace engine
