/*
 * Keeps the colour and width of an outline, marks the graphic dirty only when a new value differs
 * from the old one, and registers both as stored properties.
 */
#include "ui/text/outlines.h"

namespace kvrn {

void OutlineOpt::setEffectColor(Color color) {
  if (std::exchange(OutlineColor, color) != color) markGraphicDirty();
}

void OutlineOpt::setEffectWidth(int32_t width) {
  if (std::exchange(OutlineWidth, width) != width) markGraphicDirty();
}

void OutlineOpt::describe(Class<OutlineOpt>& c) {
  c.name("OutlineOpt").base<MeshModifier>();
  c.property<&OutlineOpt::effectColor, &OutlineOpt::setEffectColor>().stored();
  c.property<&OutlineOpt::effectWidth, &OutlineOpt::setEffectWidth>().stored();
}

}  // namespace kvrn
