#include "ui/layout/auto_layouts.h"

namespace kvrn {

void AutoHorizontalLayoutGroup::setChildren(int axis) {
  if (axis == 0 || lockVertical) LineLayout::setChildren(axis);
}

void AutoCalcSizeDelta::onUpdate() {
  Bounds bounds{Vec3(0), Vec3(0)};
  for (RectTransform* rect : object().getAllBelow<RectTransform>()) {
    if (rect == &transform()) continue;
    const Vec3 half(rect->size() / 2.f, 0);
    bounds.encapsulate(rect->localPosition() - half);
    bounds.encapsulate(rect->localPosition() + half);
  }
  if (auto* own = transform().rect()) own->setSize(glm::max(MinSize, Vec2(bounds.size())));
}

void AutoHorizontalLayoutGroup::describe(Class<AutoHorizontalLayoutGroup>& c) {
  c.name("AutoHorizontalLayoutGroup").base<LineLayout>();
  c.field<&AutoHorizontalLayoutGroup::lockVertical>();
}

void AutoCalcSizeDelta::describe(Class<AutoCalcSizeDelta>& c) {
  c.name("AutoCalcSizeDelta").base<Component>();
  c.field<&AutoCalcSizeDelta::MinSize>();
}

}  // namespace kvrn
