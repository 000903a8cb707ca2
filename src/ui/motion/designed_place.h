// The place that the author of a window has given to something in it.
#pragma once

#include "engine/scene/transform.h"

namespace kvrn {

// That of a widget is counted from the edges that hold it, so that it goes along when its window
// gets another size.
inline engine::Vec3 designedPlace(const engine::Transform& what) {
  const engine::RectTransform* rect = what.rect();
  return rect ? rect->anchoredPosition3D() : what.localPosition();
}
inline void setDesignedPlace(engine::Transform& what, engine::Vec3 place) {
  if (engine::RectTransform* rect = what.rect())
    rect->setAnchoredPosition3D(place);
  else
    what.setLocalPosition(place);
}

}  // namespace kvrn
