/*
 * Works out the scale at which the reference size fits into the target; fitTarget of the canvas
 * beside it asks for the factor while this is active.
 */
#include "engine/canvas/canvas_fit.h"

#include "engine/canvas/canvas.h"
#include "engine/scene/scene_object.h"

namespace engine {

void CanvasFit::setReferenceSize(Vec2 size) {
  // At least 1 each way, as factor divides by it.
  referenceSize_ = glm::max(size, Vec2(1));
  Canvas::fitTargets();
}

float CanvasFit::factor() const {
  const auto* canvas = object().get<Canvas>();
  if (!canvas) return 1;
  // A target of 960 x 1080 with the default reference gives 0.5 and 1, so the factor is 0.5.
  const Vec2 factors = canvas->targetSize() / referenceSize_;
  return std::min(factors.x, factors.y);
}

void CanvasFit::onEnabled() { Canvas::fitTargets(); }

void CanvasFit::onDisabled() {
  // The canvas would otherwise keep the last factor.
  if (auto* canvas = object().get<Canvas>()) canvas->setScaleFactor(1);
}

void CanvasFit::describe(Class<CanvasFit>& c) {
  c.name("CanvasFit").base<Component>();
  c.property<&CanvasFit::referenceSize, &CanvasFit::setReferenceSize>().stored();
}

}  // namespace engine
